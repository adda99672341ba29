// Asks whether to download the custom tracks that a room needs and the player lacks.
#pragma once

// true: tracks that the joined room needs are missing, and the player hasn't been asked yet. Call once a frame, since this also installs the tracks of the
// inbox.
bool TrackDownload_IsPromptDue();
void TrackDownload_Prompt(void (*whenDone)());
