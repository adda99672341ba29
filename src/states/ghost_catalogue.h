// The ghosts on the first memory card, by track.
#pragma once
#include "core/types.h"
#include "game/asks/records.h"

void GhostCatalogue_Build();
i32 GhostCatalogue_CountRecorded(i32 track);  // those whose race was recorded
void GhostCatalogue_SelectTrack(i32 track);   // its ghosts become CardState.listed
bool GhostSelection_Test(i32 row);            // whether the race of that listed ghost was recorded
