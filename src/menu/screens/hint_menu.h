// The list of the mask's hints that were heard. A chosen one is spoken again, by the mask in the corner.
#pragma once
#include "menu/menu.h"

void HintMenu_Open(ScreenLeft whenLeft);
