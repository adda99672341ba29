// The list of tracks, or of arenas in a battle, and how many laps are driven.
#pragma once
#include "core/types.h"

void TrackSelect_Enter();
i32 TrackSelect_LapsOfRow(i32 row);
