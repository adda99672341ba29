// The display of pressed buttons is off.
#include "game/engine/input_display.h"

int InputDisplay_GetPadState(PadPicture&) { return 0; }
