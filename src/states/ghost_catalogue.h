// The ghosts on the first memory card, sorted by track.
#pragma once
#include "core/types.h"
#include "game/asks/records.h"

void GhostCatalogue_Build();
i32 GhostCatalogue_CountRecorded(i32 track);  // how many ghosts in the track's list also have a recording of their race, which the player can watch
void GhostCatalogue_SelectTrack(i32 track);   // puts this track's fastest ghosts, up to seven, into `CardState::listed`; call before `GhostSelection_Test`
bool GhostSelection_Test(i32 row);            // row: index in `CardState::listed`; true: the ghost has a recording of its race
