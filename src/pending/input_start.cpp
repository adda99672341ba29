// No device is read yet.
#include "psx/pad/input_start.h"

int Input_Init() { return 1; }
void Input_Shutdown() {}
