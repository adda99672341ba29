// Movements that level objects and cameras share: to aim at a point, to circle an object, to follow the level's path.
#pragma once
#include "game/engine/formats/level_format.h"

struct AimMotion {
    LVec3 distance;  // from the object to the target, as last aimed
};
struct OrbitMotion {
    i16 angle, speed;  // of one frame at 30 fps
    i16 radius, height;
};
struct PathMotion {
    ConsolePtr<Checkpoint> point;
    i32 progress;      // from it on the way to the next
    bool alternative;  // takes the side roads
};

// Positions x 256 where a name says so; else world units. Angles: pitch, yaw, roll.
void Motion_AimAngles(AimMotion& aim, const LVec3& position256, const SVec3& target, SVec3& angles);
void Motion_OrbitStep(OrbitMotion& orbit, AimMotion& aim, const LVec3& centre256, bool reversed, SVec3& position, SVec3& angles);

// The place at a distance along the path, backward when it is below 0, and the heading there. With advance the motion goes on from that
// place, in half steps at 60 fps; else it stays.
i32 Motion_FollowPath(PathMotion& motion, SVec3& position, i32 step, bool advance);
Checkpoint* Checkpoint_Step(Checkpoint* point, i32 direction, bool alternative);  // the point itself where the path ends
