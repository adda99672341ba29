// The page "Controls" of the options: whose buttons are to be changed.
#pragma once
#include "core/types.h"

void ControlsMenu_Open();
bool ControlsMenu_Frame(u32 tapped);  // true when it was left
