// The game's pads: which port is whose.
#pragma once

void Pad_InitPorts();  // at boot
void Pad_AssignPorts();
void Pad_PollBlank();  // once a vertical blank
