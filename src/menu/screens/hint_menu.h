// The menu in which the player hears the mask's hints again.
#pragma once
#include "menu/menu.h"

void HintMenu_Open(ScreenLeft whenLeft);
