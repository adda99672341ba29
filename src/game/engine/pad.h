// The buttons, axes and motors of the console's controllers.
#pragma once
#include "game/engine/controller.h"

void Pad_InitPorts();
bool Pad_AssignPorts(ControllerBlock& block);   // true: a pad was unplugged
u32 Pad_DecodeButtons(ControllerBlock& block);  // returns the PadBits held on any pad, as `Pad_UpdateEdges` and `Pad_ProcessFrame` do
void Pad_DecodeAnalog(ControllerBlock& block);
u32 Pad_UpdateEdges(ControllerBlock& block);   // finds the buttons that were pressed or released in this frame
u32 Pad_ProcessFrame(ControllerBlock& block);  // call once a frame
void Pad_PollBlank();                          // call at every vertical blank
