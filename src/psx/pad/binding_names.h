// Names of keys, and of gamepads' buttons and axes, for the menus and for controls.ini. Also tests whether they are held down.
#pragma once
#include "psx/pad/controls.h"

std::string Controls_BindingName(DeviceKind kind, i32 code, bool friendly);  // "none" if the code has no name; friendly: for menus, not for the file
i32 Controls_BindingFromName(DeviceKind kind, const std::string& name);      // name: as in the file. Unbound for "none", -1 for a name that SDL doesn't know
std::string Controls_PadBindingLabel(int device, int control);               // name of the button or key that is bound to the control, as menus show it
std::string Controls_CodeLabel(int device, i32 code);                        // name of a binding's button, axis or key, as menus show it
std::string Controls_ShortcutKeyName(int shortcut);
std::string_view Controls_ControlLabel(int control);
std::string_view Controls_ShortcutLabel(int shortcut);

bool Controls_IsBindingHeld(int device, i32 code);
i32 Controls_FindHeldInput(int device);  // binding of the first key, button or axis that is held; Unbound if there is none
