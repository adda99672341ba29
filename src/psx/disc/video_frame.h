// A picture of the console's motion decoder: run-length coded blocks of 8 x 8 coefficients, in macroblocks of 16 x 16 pixels.
#pragma once
#include "core/digest.h"

// frame: as stored in the stream. False if the frame is damaged or ends too early.
bool VideoFrame_Decode(Bytes frame, int width, int height, u16* pixels);  // red in bits 0-4; rows of `width`
