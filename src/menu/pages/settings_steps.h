// Left and right on the options screen: a setting takes the next of the values that it may have.
#pragma once
#include "core/types.h"

i32 Settings_StepValue(i32& setting, i32 delta);  // one of g_settings; answers the new value. Stops at both ends

extern bool g_difficultyChanged;  // whoever follows it sets it back
