// A made seed whose custom tracks are files that exist.
#pragma once
#include "tests/ap/contract/seed_maker.h"
#include "tracks/runtime/level_report.h"

namespace seed {
void UseFiles(Made& made, int package, const LevelReport& files);  // names them everywhere, and says of them what was measured
}  // namespace seed
