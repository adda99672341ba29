// The game's side of the pads: turns the packets of the console's controllers into buttons and axes, and drives the motors.
#pragma once
#include "game/engine/controller.h"

void Pad_InitPorts();                           // once, at the start of the program
bool Pad_AssignPorts(ControllerBlock& block);   // finds the packet of each pad; true: a pad was unplugged
u32 Pad_DecodeButtons(ControllerBlock& block);  // returns the PadBits held on any pad, as Pad_UpdateEdges and Pad_ProcessFrame do
void Pad_DecodeAnalog(ControllerBlock& block);
u32 Pad_UpdateEdges(ControllerBlock& block);   // finds the buttons that were pressed or released in this frame
u32 Pad_ProcessFrame(ControllerBlock& block);  // once a frame; calls the functions above except Pad_InitPorts
void Pad_PollBlank();                          // call at every vertical blank: sends the state of the motors to the pads
