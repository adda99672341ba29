// Steps through the values of a setting.
#pragma once
#include "core/types.h"

i32 Settings_StepValue(i32& setting, i32 delta);  // `delta`: 1 or -1; at both ends nothing changes
i32 Settings_InForce(const i32& setting);         // the value that counts; the difficulty may come from the room, since all computers of a slot share it

extern bool g_difficultyChanged;  // true: the room doesn't have the new difficulty yet
