// The list of tracks, or of arenas for a battle, and the number of laps.
#pragma once
#include "core/types.h"

void TrackSelect_Enter();
i32 TrackSelect_LapsOfRow(i32 row);
