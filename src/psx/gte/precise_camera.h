// The camera of each view in double precision, and the precise matrices of the objects that it sees. The camera code hands over its
// pose next to the integers that the game works with; a pose that strays from them is refused, and the view stays integer for the frame.
#pragma once
#include "psx/gte/pgeo.h"

inline constexpr int PreciseViews = 4;  // views beyond are ignored everywhere

struct PreciseGround {  // a plane on which the camera rests, lifted to the camera's height
    Vec3d normal, point;
};
struct PreciseCameraPose {
    Vec3d position, target;
    i16 integerTarget[3];
    const PreciseGround* ground;  // may be null
    const void* followed;         // the object that the camera goes with, and how far its true place lies from its integer one
    Vec3d followedOffset;
};

// Once a frame for each view, with the camera's integer angles and position; false when the pose was refused.
bool PreciseCamera_Update(int view, const PreciseCameraPose& pose, const i16 angles[3], const i16 position[3]);
void PreciseCamera_Set(int view, const Vec3d& preciseAngles, const Vec3d& precisePosition, const i16 angles[3], const i16 position[3]);
void PreciseCamera_Clear(int view);

// After the integer view matrix, as the geometry unit gets it, is known.
void PreciseCamera_BuildMatrix(int view, const i16 angles[3], const i16 position[3], const GteTransform& matrix);
// False without a precise camera in this frame. For the followed object the camera's place relative to it.
bool PreciseCamera_Position(int view, const void* object, bool withHeight, Vec3d& out);
// The precise form of a matrix that is a view's own, whatever the translation.
bool PreciseCamera_Transform(const GteTransform& key, PreciseTransform& out);

// What is being drawn: its coordinates are multiplied by 2 to the power of scale.
void PreciseContext_Set(int scale, const void* object, bool withHeight);
void PreciseContext_Clear();

// An object's integer matrix and translation, as loaded, get a precise form. Nothing happens when that strays from them.
void PreciseObject_RegisterMatrix(int view, const GteTransform& matrix, const GteMatrix& rotation, const i32 position[3], const void* object, int scale);
// The same for an object that turns about the vertical axis to face the camera.
void PreciseObject_RegisterFacingMatrix(int view, const GteTransform& matrix, const i32 position[3], const void* object, int scale, bool mirrored);
