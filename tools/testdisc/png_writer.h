// Encodes pictures as PNG files.
#pragma once
#include "core/types.h"
#include <span>
#include <vector>

std::vector<u8> Png_Encode(std::span<const u32> texels, u32 width, u32 height);  // `texels`: 0xAABBGGRR, the top row first
