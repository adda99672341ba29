// Movements of cameras: aiming at a point, circling an object, following the level's path.
#pragma once
#include "game/engine/formats/level_format.h"

struct AimMotion {
    LVec3 distance;  // from the point at which the camera was aimed last to the camera
};
struct OrbitMotion {
    i16 angle, speed;  // speed: change of `angle` within 1/30 s
    i16 radius, height;
};
struct PathMotion {
    ConsolePtr<Checkpoint> point;
    i32 progress;      // distance from `point`, forwards or backwards
    bool alternative;  // true: takes the side road where the path forks
};

// Positions are in world units, or x 256 where a name ends in 256. Angles: pitch, yaw, roll.
void Motion_AimAngles(AimMotion& aim, const LVec3& position256, const SVec3& target, SVec3& angles);
void Motion_OrbitStep(OrbitMotion& orbit, AimMotion& aim, const LVec3& centre256, bool reversed, SVec3& position, SVec3& angles);

// Finds a position further along the path, and returns a camera's yaw there. With `advance`, `motion` moves on, and `step` is the distance in 1/30 s; so pass
// true only once a frame.
i32 Motion_FollowPath(PathMotion& motion, SVec3& position, i32 step, bool advance);
// direction below 1: the previous checkpoint; `point` itself where the path ends
Checkpoint* Checkpoint_Step(Checkpoint* point, i32 direction, bool alternative);
