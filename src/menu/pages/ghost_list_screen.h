// The ghosts of a track. The player races against one or, in the replay viewer, watches one. After a race a new ghost gets its place here.
#pragma once

bool GhostListScreen_Open();        // false: there is no ghost to choose, or this kind of race keeps only one
void GhostListScreen_OpenToSave();  // the player may save the new ghost; then the menu after the race opens again
