// The list of the mask's hints that were heard. The mask in the corner speaks a chosen one again.
#pragma once
#include "menu/menu.h"

void HintMenu_Open(ScreenLeft whenLeft);
