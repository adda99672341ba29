// Movements of cameras: aiming at a point, circling an object, following the level's path.
#pragma once
#include "game/engine/formats/level_format.h"

struct AimMotion {
    LVec3 distance;  // from the position to the point at which the camera was aimed last
};
struct OrbitMotion {
    i16 angle, speed;  // speed: how far `angle` changes within 1/30 s
    i16 radius, height;
};
struct PathMotion {
    ConsolePtr<Checkpoint> point;
    i32 progress;      // distance that the camera has moved from `point`, forwards or backwards
    bool alternative;  // true: takes the side road where the path forks
};

// Positions are world units, or x 256 where a name ends in 256. Angles: pitch, yaw, roll.
void Motion_AimAngles(AimMotion& aim, const LVec3& position256, const SVec3& target, SVec3& angles);
void Motion_OrbitStep(OrbitMotion& orbit, AimMotion& aim, const LVec3& centre256, bool reversed, SVec3& position, SVec3& angles);

// Finds the position at the distance `step` along the path (below 0: backwards), and returns the yaw of a camera that looks ahead there. With `advance`,
// `motion` goes on to that position. Call the function with `advance` only once a frame: at 60 frames a second, each such call takes half a step.
i32 Motion_FollowPath(PathMotion& motion, SVec3& position, i32 step, bool advance);
// the next checkpoint, or with a direction below 1 the previous one; `point` itself where the path ends
Checkpoint* Checkpoint_Step(Checkpoint* point, i32 direction, bool alternative);
