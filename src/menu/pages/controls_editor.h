// Edits a player's controls: the device, its buttons and its stick. Also edits the keys of the multiworld's shortcuts.
#pragma once
#include "core/types.h"

#include <string>

inline constexpr i32 EditsShortcuts = -1;  // in place of a player's number: the editor changes the keys of the multiworld's shortcuts
void ControlsEditor_Open(i32 player);
bool ControlsEditor_Frame(u32 tapped);  // call once a frame while the editor is open; true when the player has left

std::string ControlsEditor_DeviceText(i32 player);  // name of the player's device; without one "No Pad" or "Disabled"
