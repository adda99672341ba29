// Compresses pictures into the format of the console's motion decoder.
#pragma once
#include "core/types.h"
#include <functional>
#include <vector>

struct MovieColour {
    double red, green, blue;  // 0 to 255
};
using MoviePicture = std::function<MovieColour(int x, int y)>;

// `scale`: a higher one saves bytes, but makes the picture coarser
std::vector<u8> Encoder_Frame(int width, int height, int scale, const MoviePicture& picture);
// Sectors of 2048 bytes. `number`: the frame's number in the film, from 1.
std::vector<std::vector<u8>> Encoder_Sectors(const std::vector<u8>& frame, u32 number, int width, int height);
