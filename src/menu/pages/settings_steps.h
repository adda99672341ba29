// Left and right on the options screen: a setting takes the next of the values that it may have.
#pragma once
#include "core/types.h"

i32 Settings_StepValue(i32& setting, i32 delta);  // one of g_settings; answers the new value. Stops at both ends
i32 Settings_InForce(const i32& setting);         // what the game goes by: the room's value where all computers of a slot share it

extern bool g_difficultyChanged;  // whoever follows it sets it back
