// The console's vertical blanks, 59.8 a second.
#pragma once

int VSync_Wait(int mode);  // below 0 not at all, 0 for the next one, else for so many; returns how many there ever were
