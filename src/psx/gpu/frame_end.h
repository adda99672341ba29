// Ends a frame: shows its picture in the window, takes developers' captures and counts the frame.
#pragma once
#include "renderer/draw_split.h"

void Frame_End();        // ends the frame and shows its picture in the window
void Frame_EndUnseen();  // ends the frame without showing its picture, which only goes into video memory
void Frame_PresentIfPending();
// Call once in each frame of the main loop. Shows the frame if nothing has shown it yet, counts it for the log, and forgets its precise positions.
void Fps_Tick();
void Fps_TickHeld();  // call this, not Fps_Tick, while a still picture is shown; draws the picture again, since the window may have changed

// Answered in app/dev_frame.cpp
int DevFrame_Hook();  // takes requested screenshots and carries out developer switches; returns the frame's number
