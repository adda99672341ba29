// Makes files for tests of patches: a source, and a similar target that the patch must produce from this source.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

ByteString SampleFile_Noise(std::size_t size, std::mt19937& random);
ByteString SampleFile_Source(std::size_t size, std::mt19937& random);           // noise, text or data like a raw disc, chosen at random
ByteString SampleFile_Edited(const ByteString& source, std::mt19937& random);   // returns a copy of the source in which parts are replaced and added
ByteString SampleFile_Phrases(const ByteString& source, std::mt19937& random);  // returns a file that mostly repeats a few short parts of the source
