// The screen for the choice of an arcade cup.
#pragma once

void CupSelect_Enter();
