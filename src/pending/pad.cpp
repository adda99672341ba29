// No pad is plugged in yet.
#include "game/engine/pad.h"

void Pad_InitPorts() {}
void Pad_AssignPorts() {}
void Pad_PollBlank() {}
