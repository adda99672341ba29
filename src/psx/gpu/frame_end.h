// Ends a frame and shows its picture in the window.
#pragma once
#include "renderer/draw_split.h"

void Frame_Draw();       // completes the window's next picture, which `Frame_PresentIfPending` shows
void Frame_EndUnseen();  // the picture only goes into video memory
void Frame_PresentIfPending();
// Call once in each frame of the main loop.
void Fps_Tick();
void Fps_TickHeld();  // shows the picture that lies in video memory, while the game draws no frames

// Answered in app/dev_frame.cpp
int DevFrame_Hook();  // takes requested screenshots and carries out developer switches; returns the frame's number
