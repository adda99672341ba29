// Changes a setting to the next value that it may have, for left and right on the options screen. Also returns the value that counts, which may come from the
// room.
#pragma once
#include "core/types.h"

i32 Settings_StepValue(i32& setting, i32 delta);  // setting: a field of g_settings. Returns the new value, and stops at both ends
i32 Settings_InForce(const i32& setting);         // the value that counts; the difficulty may come from the room, since all computers of a slot share it

extern bool g_difficultyChanged;  // true: the player has changed the difficulty and not left the page yet
