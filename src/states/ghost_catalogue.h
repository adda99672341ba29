// The ghosts on the first memory card, sorted by track.
#pragma once
#include "core/types.h"
#include "game/asks/records.h"

void GhostCatalogue_Build();
i32 GhostCatalogue_CountRecorded(i32 track);  // number of the track's ghosts that also have a recording of their race, which the player can watch
void GhostCatalogue_SelectTrack(i32 track);   // lists this track's ghosts in `CardState::listed`; call before `GhostSelection_Test`
bool GhostSelection_Test(i32 row);            // row: index in `CardState::listed`; true: the ghost has a recording of its race
