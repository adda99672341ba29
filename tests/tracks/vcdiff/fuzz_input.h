// Decodes a patch that may be hostile, as a whole and in slices.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

// The first byte decides what follows: a complete patch, or contents of windows. Contents get the right lengths, so that their damage isn't refused too early.
void FuzzInput_Run(const ByteString& input);
ByteString FuzzInput_Good(std::mt19937& random);
