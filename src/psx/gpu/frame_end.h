// The end of a frame: picture to the window, developer captures, frame counter.
#pragma once
#include "renderer/draw_split.h"

void Frame_End();        // presents and swaps
void Frame_EndUnseen();  // the picture only gets into video memory, and the next one begins anew
void Frame_PresentIfPending();
void Fps_Tick();      // once per frame of the main loop
void Fps_TickHeld();  // instead, while a still picture stands in video memory: the window may have changed

// Answered in app/dev_frame.cpp
int DevFrame_Hook();  // serves the frame-numbered developer switches; returns the frame's number
