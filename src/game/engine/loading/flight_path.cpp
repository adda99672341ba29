/*
 * Walks the level's camera path, a row of segments of different lengths, to count its points or to
 * work out the pose at one of them. A segment without points ends the row. Nothing is kept between
 * calls, so each call starts again at the first segment.
 */
#include "game/engine/loading/flight_path.h"

#include "game/engine/game_globals.h"

#include <algorithm>

namespace {
constexpr u32 LeastPoints = 3;
constexpr i32 HalfTurn = 2048, AngleSteps = 16;  // a full turn is 4096 in the game, and 65536 in a `FlightPoint`

const FlightSegment* unlessEnd(const FlightSegment* segment) { return segment->pointCount > 0 ? segment : nullptr; }
// The next segment begins directly behind the points of this one.
const FlightSegment* nextSegment(const FlightSegment* segment) {
    return unlessEnd(reinterpret_cast<const FlightSegment*>(segment->points() + segment->pointCount));
}

const FlightSegment* firstSegment(const LevelHeader* level) {
    const FlightPath* const path = level ? level->flight.get() : nullptr;
    return path && path->segmentCount >= LeastPoints ? unlessEnd(path->segments) : nullptr;
}
}  // namespace

i32 Level_CountPathPoints() {
    i32 count = 0;
    for (const FlightSegment* segment = firstSegment(Game().level); segment; segment = nextSegment(segment)) count += segment->pointCount;
    return count;
}

bool Level_GetPathPoint(i32 index, double t, PathPose& out) {
    if (index < 0) return false;
    const FlightSegment* segment = firstSegment(Game().level);
    // Turns the index on the path into one within a segment: with segments of 5 and 4 points,
    // index 7 becomes index 2 of the second.
    for (; segment && index >= segment->pointCount; segment = nextSegment(segment)) index -= segment->pointCount;
    if (!segment) return false;

    const FlightPoint& point = segment->points()[index];
    // The last point of a segment is its own next point, so `t` changes nothing there and segments
    // aren't blended into each other.
    const FlightPoint& next = segment->points()[std::min(index + 1, segment->pointCount - 1)];
    out.flags = segment->flags;
    for (int axis = 0; axis < 3; ++axis) {
        const i32 turn = axis == 0 ? HalfTurn : 0, place = (&point.position.x)[axis], angle = (&point.angles.x)[axis];
        (&out.position.x)[axis] = i16(place);
        (&out.angles.x)[axis] = i16((angle >> 4) + turn);
        out.precisePosition[axis] = place + ((&next.position.x)[axis] - place) * t;
        // The cast to i16 takes the shorter way round: a difference of -64500 becomes 1036. The
        // fraction holds the 4 bits which the shift drops, so an angle of 1000 gives 62 and 8/16,
        // that is 62.5.
        const double fraction = angle & (AngleSteps - 1), change = i16((&next.angles.x)[axis] - angle);
        out.preciseAngles[axis] = (angle >> 4) + turn + (change * t + fraction) / AngleSteps;
    }
    return true;
}
