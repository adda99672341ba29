// Asks whether to download the custom tracks that a room needs.
#pragma once

// Call once a frame. If the player lacks tracks for the room, this first installs the tracks of the inbox.
bool TrackDownload_IsPromptDue();
void TrackDownload_Prompt(void (*whenDone)());
