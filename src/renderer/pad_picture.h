// Paints a picture of a pad, to show the pressed buttons.
#pragma once
#include "core/types.h"
#include <array>
#include <vector>

// size in the drawing's own units; in pixels the painted picture is only a quarter as wide and high
constexpr int kPadPictureWidth = 1672, kPadPictureHeight = 941;
constexpr int kGlowSize = 32;

struct PadPicturePixels {
    int width, height;
    std::vector<u8> rgba;  // top row first
};
PadPicturePixels PadPicture_Draw();
std::array<u8, kGlowSize * kGlowSize * 4> PadPicture_DrawGlow();  // RGBA pixels of a soft yellow disc, which marks pressed buttons and the sticks
