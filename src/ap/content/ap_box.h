// The multiworld's item boxes on a track: each holds one check.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;
struct Instance;
struct LVec3;

void ApBox_CollectInRadius(GameState& game, const Instance& centre, const Driver* owner, i32 radius);
bool ApBox_CollectOnSegment(GameState& game, const Instance& moving, const Driver* owner, const LVec3& previous);  // one box a call
