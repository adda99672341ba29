// Decodes a movie's pictures, which are stored for the console's motion decoder.
#pragma once
#include "core/digest.h"

// `frame`: data of a `MovieFrame`. False if the data are damaged; `pixels` may then have a part of the picture.
bool VideoFrame_Decode(Bytes frame, int width, int height, u16* pixels);  // `pixels`: five bits a colour, red in bits 0-4
