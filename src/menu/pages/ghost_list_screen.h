// The ghosts of a track. The player races against one or, in the replay viewer, watches one. After a race a new ghost gets its place here.
#pragma once

bool GhostListScreen_Open();        // false: there is no ghost to choose, or this kind of race keeps only one
void GhostListScreen_OpenToSave();  // saves the ghost that waits for a place, then opens the menu after the race again
