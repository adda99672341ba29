// The checkpoints of a level, which measure how far a kart has come in its lap.
#pragma once
#include "game/engine/formats/level_format.h"
#include <span>

inline constexpr i32 CheckpointUnit = 8;  // world units in one unit of Checkpoint::distance

std::span<const Checkpoint> Track_Checkpoints(const LevelHeader* level);
i32 Track_LapLength(const LevelHeader* level);  // in world units; 0: no checkpoints
