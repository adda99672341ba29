// Paints the controller that is shown behind the pressed buttons.
#pragma once
#include "core/types.h"
#include <array>
#include <vector>

constexpr int kPadPictureWidth = 1672, kPadPictureHeight = 941;  // size of the drawing, in the units in which its buttons are placed
constexpr int kGlowSize = 32;

struct PadPicturePixels {
    int width, height;
    std::vector<u8> rgba;  // top row first
};
PadPicturePixels PadPicture_Draw();
std::array<u8, kGlowSize * kGlowSize * 4> PadPicture_DrawGlow();  // a soft yellow disc
