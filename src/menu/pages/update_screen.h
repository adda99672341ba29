// The updater's face on the title screen.
#pragma once

bool UpdateScreen_IsDue();  // it has something to say, and nobody does anything else
void UpdateScreen_Open(void (*whenDone)());
const char* UpdateNotice_Text();  // the seed was made for a newer program; null: nothing new
