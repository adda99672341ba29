// The controls menu asks for a new button: it is pressed, let go, and confirmed with cross or circle.
#pragma once
#include "psx/pad/controls.h"

enum class RebindResult { Waiting, Done, TimedOut };

bool Controls_BeginRebindButton(int device, int control);
bool Controls_BeginRebindShortcut(int shortcut);  // on the keyboard, whoever plays with it
RebindResult Controls_PollRebind();               // once a frame of the menu
void Controls_CancelRebind();                     // the old binding is back
bool Controls_IsRebinding();
bool Controls_IsConfirming();          // an input was captured
std::string Controls_ConfirmLabel();   // the button that confirms it, on the device that is being bound
std::string Controls_ConflictLabel();  // what else the captured key does; empty when nothing
