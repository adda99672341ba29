// Decodes a movie's pictures, stored for the console's motion decoder as run-length coded blocks of 8 x 8 coefficients, in macroblocks of 16 x 16 pixels.
#pragma once
#include "core/digest.h"

// Decodes one frame. frame: MovieFrame::data. False if the data are damaged; `pixels` may then have a part of the picture.
bool VideoFrame_Decode(Bytes frame, int width, int height, u16* pixels);  // pixels: gets width x height pixels; five bits a colour, red in bits 0-4
