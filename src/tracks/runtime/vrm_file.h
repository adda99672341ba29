// The texture file of a level.
#pragma once
#include "core/digest.h"
#include "game/engine/formats/icon_format.h"
#include <vector>

inline constexpr u32 VramWidth = 1024, VramHeight = 512;

struct VrmImage {
    VramImage place;
    Bytes pixels;  // 16-bit words of the video memory, row by row; for pictures with a palette, each word has two or four pixels
};
std::vector<VrmImage> VrmFile_Images(Bytes file);  // throws a Refusal if the file is damaged
