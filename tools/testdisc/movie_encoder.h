// Encodes pictures for the console's motion decoder, in the simplest way.
#pragma once
#include "core/types.h"
#include <functional>
#include <vector>

struct MovieColour {
    double red, green, blue;  // 0 to 255
};
using MoviePicture = std::function<MovieColour(int x, int y)>;

std::vector<u8> Encoder_Frame(int width, int height, int scale, const MoviePicture& picture);
// The frame's sectors, 2048 bytes each.
std::vector<std::vector<u8>> Encoder_Sectors(const std::vector<u8>& frame, u32 number, int width, int height);
