// The list of the mask's hints that the player has heard.
#pragma once
#include "menu/menu.h"

void HintMenu_Open(ScreenLeft whenLeft);
