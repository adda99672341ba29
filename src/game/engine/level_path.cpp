/*
 * Reads the flight path of the level, a chain of segments that each have a small header with their
 * points right behind it. No total is used: both public functions walk from the end of one segment
 * to the start of the next until `segmentAt` returns null. They share this walk, so the valid
 * indices are exactly 0 up to the count minus 1.
 */
#include "game/engine/level_path.h"

#include "game/engine/game_globals.h"

#include <algorithm>

namespace {
constexpr u32 LeastPoints = 3;
constexpr i32 HalfTurn = 2048, AngleSteps = 16;  // stored angles are finer by that

struct PathPoint {
    i16 position[3], angles[3];
};
struct Segment {
    i16 count;
    u16 flags;
    const PathPoint* points() const { return reinterpret_cast<const PathPoint*>(this + 1); }
};
static_assert(sizeof(PathPoint) == 12 && sizeof(Segment) == 4);

// The header has to be checked on its own first, since only its count tells how long the whole
// segment is. A count of 0 or less ends the chain.
const Segment* segmentAt(const LevelHeader* level, const void* place) {  // null at the end
    if (!place) return nullptr;
    const u32 address = PsxSpace_ToConsole(place);
    const auto* const segment = static_cast<const Segment*>(Level_Pointer(level, address, sizeof(Segment)));
    if (!segment || segment->count <= 0) return nullptr;
    return static_cast<const Segment*>(Level_Pointer(level, address, sizeof(Segment) + std::size_t(segment->count) * sizeof(PathPoint)));
}
const Segment* nextSegment(const LevelHeader* level, const Segment* segment) { return segmentAt(level, segment->points() + segment->count); }

// `segmentCount` only decides whether there is a path at all; the walk doesn't count by it.
const Segment* firstSegment(const LevelHeader* level) {
    const FlightPath* const path = level ? Level_Part(level, level->flight) : nullptr;
    return path && path->segmentCount >= LeastPoints ? segmentAt(level, path->segments.get()) : nullptr;
}
}  // namespace

i32 Level_CountPathPoints() {
    const LevelHeader* const level = Game().level;
    i32 count = 0;
    for (const Segment* segment = firstSegment(level); segment; segment = nextSegment(level, segment)) count += segment->count;
    return count;
}

// The whole-number pose is the one of the point itself; `t`, the fraction of the way to the next
// point, only changes the precise values. `out` isn't touched if the result is false.
bool Level_GetPathPoint(i32 index, double t, PathPose& out) {
    if (index < 0) return false;
    const LevelHeader* const level = Game().level;
    const Segment* segment = firstSegment(level);
    // With segments of 10 and 5 points, index 12 becomes point 2 of the second segment.
    for (; segment && index >= segment->count; segment = nextSegment(level, segment)) index -= segment->count;
    if (!segment) return false;

    const PathPoint& point = segment->points()[index];
    // The last point of a segment is its own successor, so nothing is blended across the gap
    // between two segments.
    const PathPoint& next = segment->points()[std::min(index + 1, segment->count - 1)];
    i16* const position[3] = {&out.position.x, &out.position.y, &out.position.z};
    i16* const angles[3] = {&out.angles.x, &out.angles.y, &out.angles.z};
    out.flags = segment->flags;
    for (int axis = 0; axis < 3; ++axis) {
        const i32 turn = axis == 0 ? HalfTurn : 0;
        *position[axis] = point.position[axis];
        *angles[axis] = i16((point.angles[axis] >> 4) + turn);
        out.precisePosition[axis] = point.position[axis] + (next.position[axis] - point.position[axis]) * t;
        // The cast to 16 bits makes the angle turn the short way round: from 32752 to -32752 is a
        // step of 32. `fraction` is what the shift by 4 dropped: a stored 100 gives 6 and 4/16,
        // which is 6.25.
        const double fraction = point.angles[axis] & (AngleSteps - 1), change = i16(next.angles[axis] - point.angles[axis]);
        out.preciseAngles[axis] = *angles[axis] + (change * t + fraction) / AngleSteps;
    }
    return true;
}
