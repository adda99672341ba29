// Edits a player's controls, or the keys of the shortcuts.
#pragma once
#include "core/types.h"

#include <string>

inline constexpr i32 EditsShortcuts = -1;  // in place of a player's number
void ControlsEditor_Open(i32 player);
bool ControlsEditor_Frame(u32 tapped);  // call once a frame; true: the player has left

std::string ControlsEditor_DeviceText(i32 player);  // name of the player's device; without one "No Pad" or "Disabled"
