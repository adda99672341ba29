// Fills the current viewport with one picture: a part of video memory, a picture converted to the console's pixels, an image, or a filtered picture.
#pragma once
#include "core/window_view.h"
#include "renderer/draw_split.h"

void Passes_Create();
void Passes_Destroy();
void Pass_DrawQuad();                      // fills the viewport with the current shader program and texture
void Pass_FromVram(const VramRect& rect);  // draws this part of video memory; its top row is at the top
void Pass_ToVramPixels(u32 texture);       // converts the picture to the console's 16-bit pixels; the target must be video memory (VramTexture_BindTarget)
void Pass_Image(u32 texture);              // fills the viewport with an image whose pixels begin with the top row

struct PictureSize {
    int width, height;
};
struct ScreenFilterProgram {
    u32 handle;
    int sourceSize, logicalSize, outputSize;  // locations of the program's uniforms; -1: the filter doesn't use this size
    bool failed;
};
// builds the filter's program when it is first needed; null if the driver refuses the program
const ScreenFilterProgram* NativeRenderer_ScreenFilterProgram(int screenFilter, int colourFilter);
// null: the chosen options need no filter program, or the driver refuses it; sharpRequest 1: pixels stay sharp if only the colours are filtered
const ScreenFilterProgram* ScreenFilter_Select(int sharpRequest);
void Pass_Filter(const ScreenFilterProgram& program, u32 texture, PictureSize source, PictureSize logical, PictureSize output);
