// The checkpoints of a level, which measure how far a kart has come in its lap. The first one is at the finish line, and the others follow along the road.
#pragma once
#include "game/engine/formats/level_format.h"
#include <span>

inline constexpr i32 CheckpointUnit = 8;  // world units in one unit of Checkpoint::distance, which is the distance left to the finish line

std::span<const Checkpoint> Track_Checkpoints(const LevelHeader* level);  // empty without a level or checkpoints
i32 Track_LapLength(const LevelHeader* level);                            // world units; 0 without checkpoints
