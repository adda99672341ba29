// The list of the mask's hints that the player has heard. The mask repeats a chosen hint.
#pragma once
#include "menu/menu.h"

void HintMenu_Open(ScreenLeft whenLeft);
