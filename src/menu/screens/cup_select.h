// The screen to choose one of the four arcade cups.
#pragma once

void CupSelect_Enter();
