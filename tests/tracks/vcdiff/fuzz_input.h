// One hostile patch: decoded whole and in slices, which must agree, and applied to a disc.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

// The first byte chooses: the rest is a patch as it stands, or the inside of windows whose lengths are made to agree.
void FuzzInput_Run(const ByteString& input);
ByteString FuzzInput_Good(std::mt19937& random);  // to start from: a sound patch, or sound windows
