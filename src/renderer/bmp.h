// Writes pictures as BMP files.
#pragma once
#include "core/types.h"

bool Bmp_WriteRgb(const char* path, const u8* rgba, int width, int height);  // rgba: begins with the picture's lowest row. False: the file can't be written
