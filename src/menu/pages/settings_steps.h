// Changes a setting to the next value that it may have, for left and right on the options screen. Also returns the value that counts, which may come from the
// room.
#pragma once
#include "core/types.h"

i32 Settings_StepValue(i32& setting, i32 delta);  // setting: a field of g_settings; delta: 1 or -1. Returns the new value; at both ends nothing changes.
i32 Settings_InForce(const i32& setting);         // the value that counts; the difficulty may come from the room, since all computers of a slot share it

extern bool g_difficultyChanged;  // true: the player has chosen a new difficulty, which the room only gets when the player leaves the page
