// Names of controls, keys, buttons and axes. Also tests whether keys, buttons and axes are held down.
#pragma once
#include "psx/pad/controls.h"

std::string Controls_BindingName(DeviceKind kind, i32 code, bool friendly);  // "none" if the code has no name; `friendly`: for menus, not for the file
i32 Controls_BindingFromName(DeviceKind kind, const std::string& name);      // `Unbound` for "none", -1 for an unknown name
std::string Controls_PadBindingLabel(int device, int control);
std::string Controls_CodeLabel(int device, i32 code);  // name of a binding's button, axis or key, as menus show it
std::string Controls_ShortcutKeyName(int shortcut);
std::string_view Controls_ControlLabel(int control);
std::string_view Controls_ShortcutLabel(int shortcut);

bool Controls_IsBindingHeld(int device, i32 code);
i32 Controls_FindHeldInput(int device);  // `Unbound` if nothing is held
