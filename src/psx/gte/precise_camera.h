// The camera of each view in double precision, and the precise matrices of the objects in view. The camera code passes its pose together with the game's
// integers. A pose that differs too much from these is refused, and the view uses integers for that frame.
#pragma once
#include "psx/gte/pgeo.h"

inline constexpr int PreciseViews = 4;  // only views 0 to 3 can have a precise camera

struct PreciseGround {  // the ground's plane, lifted to the camera's height; the camera is put onto this plane
    Vec3d normal, point;
};
struct PreciseCameraPose {
    Vec3d position, target;
    i16 integerTarget[3];
    const PreciseGround* ground;  // null while the ground doesn't hold up the camera
    const void* followed;         // object that the camera follows; followedOffset: the object's precise position minus the integer one
    Vec3d followedOffset;
};

// Sets the pose for this frame. angles, position: the camera's integers. False: the pose was refused, or precise positions are off.
bool PreciseCamera_Update(int view, const PreciseCameraPose& pose, const i16 angles[3], const i16 position[3]);
void PreciseCamera_Set(int view, const Vec3d& preciseAngles, const Vec3d& precisePosition, const i16 angles[3], const i16 position[3]);
void PreciseCamera_Clear(int view);

// Builds the view's precise matrix for this frame. Call after PreciseCamera_Update, when the game's own matrix is known.
void PreciseCamera_BuildMatrix(int view, const i16 angles[3], const i16 position[3], const GteTransform& matrix);
// Gives the camera's precise position; false if the view has none in this frame. If `object` is the one that the camera follows, the position is shifted so
// that the object stands still on the screen; withHeight: also up and down.
bool PreciseCamera_Position(int view, const void* object, bool withHeight, Vec3d& out);
// Finds the precise form of a matrix with its translation; false unless the matrix is that of a view with a precise camera. The translation may be any, for
// example that of an object.
bool PreciseCamera_Transform(const GteTransform& key, PreciseTransform& out);

// Call before drawing an object: PreciseCamera_Transform then uses the camera position that fits this object. scale: the object's coordinates are multiplied by
// 2 to the power of scale. withHeight: as in PreciseCamera_Position.
void PreciseContext_Set(int scale, const void* object, bool withHeight);
void PreciseContext_Clear();

// Call when the game has calculated an object's matrix for a view: stores the precise form, with which the object's points are then drawn. rotation, position:
// of the object in the world. scale: as in PreciseContext_Set. Nothing is stored if the precise translation differs too much from the integer one.
void PreciseObject_RegisterMatrix(int view, const GteTransform& matrix, const GteMatrix& rotation, const i32 position[3], const void* object, int scale);
// Like PreciseObject_RegisterMatrix, for an object that turns about the vertical axis to face the camera.
void PreciseObject_RegisterFacingMatrix(int view, const GteTransform& matrix, const i32 position[3], const void* object, int scale, bool mirrored);
