// Asks whether to download the custom tracks that a room needs and the player lacks.
#pragma once

bool TrackDownload_IsPromptDue();  // call once a frame: also installs the tracks of the inbox
void TrackDownload_Prompt(void (*whenDone)());
