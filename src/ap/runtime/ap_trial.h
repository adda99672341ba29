// The letter challenge that the multiworld armed for one track.
#pragma once
#include "core/types.h"

void ApTrial_ForgetUnlessLevel(i32 level);  // at every request for a level
