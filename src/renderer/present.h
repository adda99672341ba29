// A frame from its start to the window: inner resolution, placement with black bars, screen filter, overlays.
#pragma once
#include "renderer/draw_split.h"
#include <vector>

void Present_ComputeViewport();  // also when the window's size changes

void Frame_BeginOnce();
bool Frame_IsPending();  // begun, and not presented yet
void Frame_Done();
void Scene_FillRect(const VramRect& rect, u8 red, u8 green, u8 blue);  // in the picture that is being drawn

void Present_Frame();
void Present_VramRect(const VramRect& rect);                              // straight from video memory
void Present_StillPicture(const VramRect& rect);                          // the same between two frames, in the console's own shape
void Present_ImageOverViewport(const void* rgba, int width, int height);  // lies over the picture until the swap
void Present_SwapWindow();

void Capture_SetEnabled(bool enabled);  // keeps a copy of what is presented
void Capture_FollowSwitches();          // on when developers want finished pictures
bool Capture_IsEnabled();
struct CapturedPicture {  // RGBA, bottom row first; no pixels when there is nothing to read
    int width = 0, height = 0;
    std::vector<u8> pixels;
};
CapturedPicture Capture_ReadWindow();    // all of it, before the swap
CapturedPicture Capture_ReadViewport();  // the finished picture
CapturedPicture Capture_ReadScene();     // the frame at its inner resolution

void Present_BindOutput();  // the window, or what takes its place during captures; draws go to the picture's rectangle
u32 Capture_Framebuffer();
