// Decodes a patch that may be hostile, as a whole and in slices, which must give the same result. For some inputs the patch is also applied to a disc.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

// The first byte decides whether the rest is a complete patch, or contents of windows that become a patch with the right lengths.
void FuzzInput_Run(const ByteString& input);
ByteString FuzzInput_Good(std::mt19937& random);  // valid input to start from: a patch, or windows
