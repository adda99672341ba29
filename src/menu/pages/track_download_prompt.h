// Asks once for each room with missing custom tracks whether to download them.
#pragma once

bool TrackDownload_IsPromptDue();  // call once a frame of the title
void TrackDownload_Prompt(void (*whenDone)());
