// Sources and targets for the patch tests: noise, text, and data that looks like a raw disc.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

ByteString SampleFile_Noise(std::size_t size, std::mt19937& random);
ByteString SampleFile_Source(std::size_t size, std::mt19937& random);           // chooses one of these kinds
ByteString SampleFile_Edited(const ByteString& source, std::mt19937& random);   // moves, repeats, changes and adds parts
ByteString SampleFile_Phrases(const ByteString& source, std::mt19937& random);  // repeats a few short parts again and again
