// Recorder of the lanes that computer karts follow.
#pragma once
#include "core/types.h"

struct Driver;

void NavRec_CountPlayerHit(const Driver* driver, i32 weapon);  // boosts and masks spoil a recorded lap
