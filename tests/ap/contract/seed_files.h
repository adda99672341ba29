// Makes a custom track of a made seed refer to existing files.
#pragma once
#include "tests/ap/contract/seed_maker.h"
#include "tracks/runtime/level_report.h"

namespace seed {
void UseFiles(Made& made, int package, const LevelReport& files);  // puts the digests, sizes and measured counts of these files into the seed
}  // namespace seed
