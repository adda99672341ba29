// No track has item boxes yet.
#include "game/asks/crates.h"

void ApBox_CollectInRadius(GameState&, const Instance&, const Driver*, i32) {}
bool ApBox_CollectOnSegment(GameState&, const Instance&, const Driver*, const LVec3&) { return false; }
