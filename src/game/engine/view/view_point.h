// Where a place of the world appears in a view.
#pragma once
#include "game/engine/math_types.h"

struct CameraView;

struct ViewPoint {
    u32 screen;  // x low, y high, from the view's corner
    i32 depth;
    bool valid;  // in front of the camera, and not beyond what the screen words can hold

    i32 x() const { return i16(screen); }
    i32 y() const { return i16(screen >> 16); }
};
ViewPoint View_ProjectPoint(const CameraView& view, const LVec3& place);    // the view is loaded already
ViewPoint View_LoadAndProject(const CameraView& view, const LVec3& place);  // loads it first
