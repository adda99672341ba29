// Whose controls are changed: those of a player, or the keys of the multiworld's shortcuts.
#pragma once
#include "core/types.h"

void ControlsMenu_Open();
void ControlsMenu_Edit(i32 whose);  // at once: a player, or EditsShortcuts
