// Makes the custom tracks of a made seed refer to existing files.
#pragma once
#include "tests/ap/contract/seed_maker.h"
#include "tracks/runtime/level_report.h"

namespace seed {
void UseFiles(Made& made, int package, const LevelReport& files);  // uses the files' names and digests everywhere, and their measured counts
}  // namespace seed
