// The updater's pages on the title screen, and the message about a seed that was made for a newer program.
#pragma once

bool UpdateScreen_IsDue();  // true: the updater has something to show or ask, and no page is open over the main menu
void UpdateScreen_Open(void (*whenDone)());
const char* UpdateNotice_Text();  // message if the seed was made for a newer program; null: it wasn't, or an earlier run has shown the message
