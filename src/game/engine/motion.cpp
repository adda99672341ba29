/*
 * Computes where cameras stand and look. An orbit step finds the camera's place on a circle and
 * then has Motion_AimAngles work out the angles, while Motion_FollowPath walks from checkpoint to
 * checkpoint and blends position and yaw between two of them. The state lives in the caller's
 * motion structs. A full turn is 4096, and so is the whole of a fraction.
 */
#include "game/engine/motion.h"
#include "core/ids/game_mode.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "psx/gte/gte.h"
#include <algorithm>
#include <cstdlib>

namespace {

constexpr i32 HeightAbovePath = 128;
constexpr u8 NoPoint = 255;

struct Segment {
    Checkpoint *from, *to;
    // 0 where the path ends, since Checkpoint_Step then returns the same point.
    i32 length;
};

Segment segmentFrom(Checkpoint* from, i32 direction, bool alternative) {
    Checkpoint* to = Checkpoint_Step(from, direction, alternative);
    const i32 x = to->position.x - from->position.x, y = to->position.y - from->position.y, z = to->position.z - from->position.z;
    return {from, to, i32(Gte_SquareRoot(u32(x * x + y * y + z * z)))};
}

i32 headingOf(const Segment& segment) {
    return Math_Atan2(segment.to->position.x - segment.from->position.x, segment.to->position.z - segment.from->position.z);
}

// Moves `segment` on until `distance` ends within the segment, and returns the rest of the distance. Stops after a lap if the path has no length.
i32 passSegments(Segment& segment, i32 distance, i32 direction, bool alternative) {
    u32 emptyInARow = 0;
    // A distance equal to the length already belongs to the next segment, so the fraction stays
    // below 4096. With lengths 100 and 50, a distance of 120 ends 20 into the second.
    while (distance >= segment.length) {
        // An empty segment doesn't shorten the distance, so without this count the loop would
        // never end on a path that stops.
        if (segment.length == 0 && ++emptyInARow > Game().level->checkpointCount) return 0;
        if (segment.length != 0) emptyInARow = 0;
        distance -= segment.length;
        segment = segmentFrom(segment.to, direction, alternative);
    }
    return distance;
}

// From 100 to 200 with a fraction of 1024, a quarter, gives 125.
i16 between(i16 from, i16 to, i32 fraction) { return i16(from + ((to - from) * fraction >> 12)); }

}  // namespace

void Motion_AimAngles(AimMotion& aim, const LVec3& position256, const SVec3& target, SVec3& angles) {
    static constexpr i32 HeightByPlayers[5] = {0, 96, 64, 96, 96};
    LVec3& d = aim.distance;
    d.x = target.x - (position256.x >> 8);
    d.y = target.y - (position256.y >> 8) - HeightByPlayers[std::min<u8>(Game().playerCount, 4)];
    d.z = target.z - (position256.z >> 8);
    const i32 flat = i32(Gte_SquareRoot(u32(d.x * d.x + d.z * d.z)));
    angles = {i16(2048 - Math_Atan2(d.y, flat)), i16(Math_Atan2(d.x, d.z)), 0};
}

void Motion_OrbitStep(OrbitMotion& orbit, AimMotion& aim, const LVec3& centre256, bool reversed, SVec3& position, SVec3& angles) {
    const i32 step = Fps60_Halve(orbit.speed);
    // The angle isn't masked: an i16 wraps after 16 whole turns, which leaves the direction
    // unchanged.
    orbit.angle = i16(orbit.angle + (reversed ? -step : step));
    position.x = i16((Math_Sin(orbit.angle) * orbit.radius >> 12) + (centre256.x >> 8));
    position.y = i16(orbit.height + (centre256.y >> 8));
    position.z = i16((Math_Cos(orbit.angle) * orbit.radius >> 12) + (centre256.z >> 8));
    Motion_AimAngles(aim, centre256, position, angles);
}

i32 Motion_FollowPath(PathMotion& motion, SVec3& position, i32 step, bool advance) {
    const i32 distance = advance ? Fps60_Halve(step) : step;
    // The sign of `step` only picks the direction, and 0 counts as backwards; the distance is
    // added as an absolute value below.
    Segment segment = segmentFrom(motion.point, step, motion.alternative);
    i32 progress = 0;
    if (!(Game().gameMode & ids::GameMode::AnyPause)) progress = passSegments(segment, motion.progress + std::abs(distance), step, motion.alternative);
    if (advance) {
        motion.point = segment.from;
        motion.progress = progress;
    }

    // 64 bits keep the product from overflowing, and an empty segment must not be divided by.
    const i32 fraction = segment.length ? i32(i64(progress) * 4096 / segment.length) : 0;
    const SVec3 &from = segment.from->position, &to = segment.to->position;
    position = {between(from.x, to.x, fraction), i16(between(from.y, to.y, fraction) + HeightAbovePath), between(from.z, to.z, fraction)};

    const i32 heading = headingOf(segment), following = headingOf(segmentFrom(segment.to, step, motion.alternative));
    // Turns gradually towards the heading of the next segment, so the yaw doesn't jump at a
    // checkpoint. The 2048 adds half a turn: heading 1000, next heading 1400 and fraction 2048
    // give 1000 + 2048 + 200 = 3248.
    return (heading + 2048 + (fraction * Angle_Signed(following - heading) >> 12)) & 0xFFF;
}

Checkpoint* Checkpoint_Step(Checkpoint* point, i32 direction, bool alternative) {
    const LevelHeader& level = *Game().level;
    const bool back = direction < 1;
    const u8 other = back ? point->otherPrevious : point->otherNext;
    // Without a side road at this point, the main road is taken even if `alternative` is set.
    const u8 index = alternative && other != NoPoint ? other : back ? point->previous : point->next;
    return index != NoPoint && index < level.checkpointCount ? &level.checkpoints[index] : point;
}
