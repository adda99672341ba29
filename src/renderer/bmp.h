// Writes pictures as BMP files.
#pragma once
#include "core/types.h"

// rgba: four bytes for each pixel, lowest row first.
bool Bmp_WriteRgb(const char* path, const u8* rgba, int width, int height);
