// Writes pictures as BMP files.
#pragma once
#include "core/types.h"

bool Bmp_WriteRgb(const char* path, const u8* rgba, int width, int height);  // the first row is the picture's lowest; false if the file can't be written
