// The four cups of the arcade.
#pragma once

void CupSelect_Enter();
