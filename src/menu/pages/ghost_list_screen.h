// The screen with the saved ghosts of a track.
#pragma once

bool GhostListScreen_Open();        // false: there is nothing to choose
void GhostListScreen_OpenToSave();  // to save the new ghost after a race
