// Plays a recorded race and lets the pad pause, step and slow it down.
#pragma once

struct ControllerBlock;

bool Viewer_HoldsFrame();  // paused: the frame is shown again
void Viewer_AfterFrame();  // after each update of the game
int Pad_ProcessFrame(ControllerBlock& controllers);
