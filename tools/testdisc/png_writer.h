// Pictures as PNG files: captures of tests and tools.
#pragma once
#include "core/types.h"
#include <span>
#include <vector>

std::vector<u8> Png_Encode(std::span<const u32> texels, u32 width, u32 height);  // 0xAABBGGRR each, the top row first
