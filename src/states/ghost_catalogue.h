// The ghosts on the first memory card, by track.
#pragma once
#include "core/types.h"

void GhostCatalogue_Build();
void GhostCatalogue_Invalidate();             // the card has changed
i32 GhostCatalogue_Count(i32 track);          // at most seven
i32 GhostCatalogue_CountRecorded(i32 track);  // those whose race was recorded
void GhostCatalogue_SelectTrack(i32 track);   // its ghosts become GameGlobals::card.listed
bool GhostSelection_Test(i32 row);            // whether the race of that listed ghost was recorded
