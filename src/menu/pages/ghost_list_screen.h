// The ghosts of a track: one is raced against or, in the replay viewer, watched; after a race the new one gets its place.
#pragma once

bool GhostListScreen_Open();        // false: the card holds none that this race could use
void GhostListScreen_OpenToSave();  // the ghost that waits for a place; then the menu after the race again
