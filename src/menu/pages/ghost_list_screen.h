// The screen with the saved ghosts of a track. The player chooses one to race against or, in the replay viewer, to watch. After a race a new ghost can be saved
// here.
#pragma once

bool GhostListScreen_Open();        // false: there is no ghost to choose, or this kind of race keeps only one
void GhostListScreen_OpenToSave();  // the player may save the new ghost; then the menu after the race opens again
