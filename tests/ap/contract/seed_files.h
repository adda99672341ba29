// Makes a custom track of a test's seed refer to existing files.
#pragma once
#include "tests/ap/contract/seed_maker.h"
#include "tracks/runtime/level_report.h"

namespace seed {
// package: index in the plan's "packages"; the package gets the digests, sizes and measured counts of the files
void UseFiles(Made& made, int package, const LevelReport& files);
}  // namespace seed
