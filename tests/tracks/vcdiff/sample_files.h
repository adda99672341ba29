// Sources and targets for the patch tests: noise, text, and what looks like a raw disc.
#pragma once
#include "tests/tracks/vcdiff/patch_encoder.h"

ByteString SampleFile_Noise(std::size_t size, std::mt19937& random);
ByteString SampleFile_Source(std::size_t size, std::mt19937& random);           // one of the kinds
ByteString SampleFile_Edited(const ByteString& source, std::mt19937& random);   // moved, repeated, changed and new pieces of it
ByteString SampleFile_Phrases(const ByteString& source, std::mt19937& random);  // the same few short pieces of it, again and again
