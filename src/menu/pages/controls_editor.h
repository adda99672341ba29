// Changes what a player's device does: its buttons, its stick, and which device it is. Or the keys of the multiworld's shortcuts.
#pragma once
#include "core/types.h"

#include <string>

inline constexpr i32 EditsShortcuts = -1;  // in place of a player
void ControlsEditor_Open(i32 player);
bool ControlsEditor_Frame(u32 tapped);  // true when it was left

std::string ControlsEditor_DeviceText(i32 player);  // the name of his device, or why he has none
