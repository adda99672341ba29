// The game's side of the pads: packets of the console's controllers become buttons and axes.
#pragma once
#include "game/engine/controller.h"

void Pad_InitPorts();                           // at boot
bool Pad_AssignPorts(ControllerBlock& block);   // which packet is whose; true when a pad is gone
u32 Pad_DecodeButtons(ControllerBlock& block);  // here and below: PadBit of all pads
void Pad_DecodeAnalog(ControllerBlock& block);
u32 Pad_UpdateEdges(ControllerBlock& block);   // what was pressed and released in this frame
u32 Pad_ProcessFrame(ControllerBlock& block);  // all of that, once a frame
void Pad_PollBlank();                          // once a vertical blank: the motors
