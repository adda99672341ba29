// Whole pictures drawn over the bound target: video memory to a picture and back, images, screen filters.
#pragma once
#include "core/window_view.h"
#include "renderer/draw_split.h"

void Passes_Create();
void Passes_Destroy();
void Pass_DrawQuad();                      // uses the current program and texture
void Pass_FromVram(const VramRect& rect);  // draws this part of video memory; its top row is at the top
void Pass_ToVramPixels(u32 texture);       // draws the picture as 16-bit pixels, its top row first
void Pass_Image(u32 texture);              // for a picture that is stored with its top row first

struct PictureSize {
    int width, height;
};
struct ScreenFilterProgram {
    u32 handle;
    int sourceSize, logicalSize, outputSize;  // uniform locations
    bool failed;
};
const ScreenFilterProgram* NativeRenderer_ScreenFilterProgram(int screenFilter, int colourFilter);  // null if the driver refuses the program
const ScreenFilterProgram* ScreenFilter_Select(int sharpRequest);  // sharpRequest: 1 keeps pixels sharp under a mere colour filter; null: no filter
void Pass_Filter(const ScreenFilterProgram& program, u32 texture, PictureSize source, PictureSize logical, PictureSize output);
