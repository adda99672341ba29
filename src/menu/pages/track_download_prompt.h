// Asks whether to download the custom tracks that a room needs.
#pragma once

// Call once a frame, since this also installs the tracks of the inbox.
bool TrackDownload_IsPromptDue();
void TrackDownload_Prompt(void (*whenDone)());
