// The screen for the choice of a track and the number of laps.
#pragma once
#include "core/types.h"

void TrackSelect_Enter();
i32 TrackSelect_LapsOfRow(i32 row);
