// No track has item boxes yet.
#include "ap/content/ap_box.h"

void ApBox_CollectInRadius(GameState&, const Instance&, const Driver*, i32) {}
bool ApBox_CollectOnSegment(GameState&, const Instance&, const Driver*, const LVec3&) { return false; }
