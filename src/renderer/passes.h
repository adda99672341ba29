// Fills the current viewport with one picture.
#pragma once
#include "core/window_view.h"
#include "renderer/draw_split.h"

void Passes_Create();
void Passes_Destroy();
void Pass_DrawQuad();                      // fills the viewport with the current shader program and texture
void Pass_FromVram(const VramRect& rect);  // draws this part of video memory; its top row is at the top
void Pass_ToVramPixels(u32 texture);       // converts to the console's 16-bit pixels; the target must be video memory
void Pass_Image(u32 texture);              // the image begins with its top row

struct PictureSize {
    int width, height;
};
struct ScreenFilterProgram {
    u32 handle;
    int sourceSize, logicalSize, outputSize;  // locations of the program's uniforms; -1: unused by this filter
    bool failed;
};
// null: the driver refuses the program
const ScreenFilterProgram* NativeRenderer_ScreenFilterProgram(int screenFilter, int colourFilter);
// null: no filter program is needed or possible. sharpRequest 1: pixels stay sharp if only colours are filtered
const ScreenFilterProgram* ScreenFilter_Select(int sharpRequest);
void Pass_Filter(const ScreenFilterProgram& program, u32 texture, PictureSize source, PictureSize logical, PictureSize output);
