// Binds a new button: the player presses one, releases all, and confirms with cross or circle.
#pragma once
#include "psx/pad/controls.h"

enum class RebindResult { Waiting, Done, TimedOut };

bool Controls_BeginRebindButton(int device, int control);
bool Controls_BeginRebindShortcut(int shortcut);
// Call in every frame of the menu. Also returns `Waiting` when nothing is being bound.
RebindResult Controls_PollRebind();
void Controls_CancelRebind();
bool Controls_IsRebinding();
bool Controls_IsConfirming();
std::string Controls_ConfirmLabel();   // name of a button that confirms, on the device that is being bound
std::string Controls_ConflictLabel();  // name of the control or shortcut that already has the captured key; empty for none, and always for gamepads
