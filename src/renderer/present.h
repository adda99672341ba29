// Brings frames to the window, and reads pictures back.
#pragma once
#include "renderer/draw_split.h"
#include <vector>

void Present_ComputeViewport();  // updates `g_windowView`: the window's size, and where the picture lies in it

void Frame_BeginOnce();
bool Frame_IsPending();  // true: a frame was begun and hasn't ended yet
void Frame_Done();
// `rect`: a part of video memory. Fills its place in the frame that is being drawn; does nothing between two frames
void Scene_FillRect(const VramRect& rect, u8 red, u8 green, u8 blue);

void Present_Frame();
void Present_VramRect(const VramRect& rect);                              // shows a part of video memory; with `renderScale` 1 every frame is shown this way
void Present_StillPicture(const VramRect& rect);                          // shows a still picture while the game draws no frames; no wider than 4:3
void Present_ImageOverViewport(const void* rgba, int width, int height);  // unused at present
// Has the driver draw all that it was given, and waits until that is done. False: the time ran out first. True without waiting if the driver can't tell.
bool Present_WaitUntilDrawn(double milliseconds);
void Present_SwapWindow();

void Capture_SetEnabled(bool enabled);  // true: frames are also kept in a texture for `Capture_ReadViewport`
void Capture_FollowSwitches();          // enables captures if the developer switches ask for finished pictures, otherwise disables them
bool Capture_IsEnabled();
struct CapturedPicture {  // RGBA, bottom row first; no pixels: nothing can be read
    int width = 0, height = 0;
    std::vector<u8> pixels;
};
CapturedPicture Capture_ReadWindow();    // the whole window, also beside the picture; call before `Present_SwapWindow`
CapturedPicture Capture_ReadViewport();  // the picture in the window, without black bars; needs enabled captures
CapturedPicture Capture_ReadScene();     // the frame at its inner resolution, without filters and overlays

void Present_BindOutput();  // binds the window or, while captures are enabled, the capture target; sets the viewport to the picture's place
u32 Capture_Framebuffer();
