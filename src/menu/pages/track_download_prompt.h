// Once for each room that needs custom tracks which are not here: the title tells it, and offers to download them.
#pragma once

bool TrackDownload_IsPromptDue();  // once a frame of the title
void TrackDownload_Prompt(void (*whenDone)());
