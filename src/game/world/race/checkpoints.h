// The checkpoints of a level, which lie along its road and begin at the finish line.
#pragma once
#include "game/engine/formats/level_format.h"
#include <span>

inline constexpr i32 CheckpointUnit = 8;  // of Checkpoint::distance, the way that is left to the finish line

std::span<const Checkpoint> Track_Checkpoints(const LevelHeader* level);  // none without a level
i32 Track_LapLength(const LevelHeader* level);                            // 0 without checkpoints
