/*
 * Reads a level's checkpoints as a span, which is empty without a level.
 */
#include "game/world/race/checkpoints.h"

std::span<const Checkpoint> Track_Checkpoints(const LevelHeader* level) {
    const Checkpoint* const first = level ? Level_Part(level, level->checkpoints, level->checkpointCount) : nullptr;
    return {first, first ? level->checkpointCount : 0};
}

// The first checkpoint's distance counts as the whole lap.
i32 Track_LapLength(const LevelHeader* level) {
    const std::span<const Checkpoint> points = Track_Checkpoints(level);
    return points.empty() ? 0 : points[0].distance * CheckpointUnit;
}
