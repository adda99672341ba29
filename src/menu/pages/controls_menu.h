// The menu that asks whose controls to change.
#pragma once
#include "core/types.h"

void ControlsMenu_Open();
void ControlsMenu_Edit(i32 whose);  // goes directly to the editor; whose: a player, or EditsShortcuts
