// The end of a frame: picture to the window, developer captures, frame counter.
#pragma once
#include "renderer/draw_split.h"

void Frame_End();  // presents and swaps
void Frame_PresentIfPending();
int Frame_ResetDisplay(int mode);
void Fps_Tick();      // once per frame of the main loop
void Fps_TickHeld();  // for frames that the game did not draw: shows what video memory holds

// Shown for so many frames instead of the game's own.
void Frame_HoldPicture(u32 texture, int a, int b, int frames);  // sizes as of Present_Picture43
void Frame_HoldVramRect(const VramRect& rect, int frames);      // an empty one is the display area

// Asked of the program's developer tools.
void Screenshot_Request(const char* path);  // the next picture of the window, as a BMP
int DevFrame_Hook();                        // serves the frame-numbered developer switches; returns the frame's number
int DevFrame_HookWithVramRect(const VramRect& rect);
