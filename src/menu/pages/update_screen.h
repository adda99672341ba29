// The updater's face on the title screen.
#pragma once

bool UpdateScreen_IsDue();  // it has something to say, and nobody does anything else
void UpdateScreen_Open(void (*whenDone)());
void UpdateNotice_Draw();  // one line: the seed was made for a newer program
