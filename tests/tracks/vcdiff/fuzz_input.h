// Decodes a patch that may be hostile, as a whole and in slices, which must give the same result. For some inputs the patch is also applied to a disc.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

// The first byte decides what follows: a complete patch, or only the contents of its windows. Such contents get the right lengths, so that their damage isn't
// refused too early.
void FuzzInput_Run(const ByteString& input);
ByteString FuzzInput_Good(std::mt19937& random);  // returns valid input, for tests that damage it
