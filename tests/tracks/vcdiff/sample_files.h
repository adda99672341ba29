// Sources and targets for the patch tests: noise, text, and data that looks like a raw disc.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

ByteString SampleFile_Noise(std::size_t size, std::mt19937& random);
ByteString SampleFile_Source(std::size_t size, std::mt19937& random);           // noise, text or data like a raw disc, chosen at random
ByteString SampleFile_Edited(const ByteString& source, std::mt19937& random);   // moves, repeats, changes and adds parts
ByteString SampleFile_Phrases(const ByteString& source, std::mt19937& random);  // repeats a few short parts again and again
