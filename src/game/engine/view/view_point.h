// Finds the point of a view at which a position in the world appears.
#pragma once
#include "game/engine/math_types.h"

struct CameraView;

struct ViewPoint {
    u32 screen;  // x in the low half, y in the high half; from the view's corner
    i32 depth;
    bool valid;  // true: far enough in front of the camera, at most 32767 away along each axis, and within the range of `screen`

    i32 x() const { return i16(screen); }
    i32 y() const { return i16(screen >> 16); }
};
ViewPoint View_ProjectPoint(const CameraView& view, const LVec3& place);    // for several points of one view; call `Gte_LoadViewRotation` once before
ViewPoint View_LoadAndProject(const CameraView& view, const LVec3& place);  // for a single point; calls `Gte_LoadViewRotation` itself
