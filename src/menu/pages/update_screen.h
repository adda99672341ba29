// The updater's pages on the title screen, and the message about a seed that was made for a newer program.
#pragma once

bool UpdateScreen_IsDue();
void UpdateScreen_Open(void (*whenDone)());
const char* UpdateNotice_Text();  // null: the seed isn't for a newer program, or an earlier run has shown the message
