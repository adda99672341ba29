// The cameras in double precision, and precise matrices of the objects in view.
#pragma once
#include "psx/gte/pgeo.h"

inline constexpr int PreciseViews = 4;

struct PreciseGround {  // plane of the ground, lifted to the camera's height
    Vec3d normal, point;
};
struct PreciseCameraPose {
    Vec3d position, target;
    i16 integerTarget[3];
    const PreciseGround* ground;  // null while the ground doesn't hold up the camera
    const void* followed;         // object that the camera follows; `followedOffset`: the object's precise position minus the integer one
    Vec3d followedOffset;
};

// `angles`, `position`: the camera's integers. False: the pose differs too much from the game's integers, or precise positions are off.
bool PreciseCamera_Update(int view, const PreciseCameraPose& pose, const i16 angles[3], const i16 position[3]);
void PreciseCamera_Set(int view, const Vec3d& preciseAngles, const Vec3d& precisePosition, const i16 angles[3], const i16 position[3]);
void PreciseCamera_Clear(int view);

// Call after `PreciseCamera_Update` or `PreciseCamera_Set`, when the game's own matrix is known.
void PreciseCamera_BuildMatrix(int view, const i16 angles[3], const i16 position[3], const GteTransform& matrix);
// False if the view has no precise camera in this frame. For the object that the camera follows, `out` is shifted so that the object doesn't tremble on the
// screen; `withHeight`: also up and down.
bool PreciseCamera_Position(int view, const void* object, bool withHeight, Vec3d& out);
bool PreciseCamera_Angles(int view, Vec3d& out);  // false as above
// False unless `key` has the matrix of a view with a precise camera. The translation may be any.
bool PreciseCamera_Transform(const GteTransform& key, PreciseTransform& out);

// Objects whose integer positions leave something out would tremble while they move. fraction: the precise position minus the integer one.
void PreciseObject_SetFraction(const void* object, const Vec3d& fraction);
void PreciseObject_Follow(const void* object, const void* carrier);  // from now on the object moves with the other one, as a flame with its kart
void PreciseObject_Forget(const void* object);                       // call when the object's memory gets a new use
void PreciseObject_ForgetAll();                                      // the same for the memory of all objects

// Call before drawing an object. `scale`: the object's coordinates are multiplied by 2 to the power of `scale`.
void PreciseContext_Set(int scale, const void* object, bool withHeight);
void PreciseContext_Clear();

// Stores the precise form of an object's matrix. `rotation`, `position`: of the object in the world. `scale`: as in `PreciseContext_Set`.
void PreciseObject_RegisterMatrix(int view, const GteTransform& matrix, const GteMatrix& rotation, const i32 position[3], const void* object, int scale);
// For an object that turns about the vertical axis to face the camera.
void PreciseObject_RegisterFacingMatrix(int view, const GteTransform& matrix, const i32 position[3], const void* object, int scale, bool mirrored);
