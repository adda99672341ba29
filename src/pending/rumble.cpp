// Pads do not shake yet.
#include "game/engine/rumble.h"

void Pad_SetRumbleA(Driver&, i32, i32) {}
void Pad_SetRumbleB(Driver&, i32, i32) {}
