// The load of a custom track in place of a level.
#pragma once
#include "core/types.h"

bool CustomLoad_CheckStart(i32 level);  // true: refused
void CustomLoad_OnLevelLoaded(i32 level);
void CustomLoad_Finish();
