// Decodes a movie's pictures, stored for the console's motion decoder as run-length coded blocks of 8 x 8 coefficients, in macroblocks of 16 x 16 pixels.
#pragma once
#include "core/digest.h"

// frame: as stored in the stream. False if the frame can't be decoded.
bool VideoFrame_Decode(Bytes frame, int width, int height, u16* pixels);  // pixels: in rows of `width`, with red in bits 0-4
