/*
 * Turns a world position into a point of a view, by way of the geometry unit, whose rotation and
 * screen values must already belong to that view.
 */
#include "game/engine/view/view_point.h"
#include "game/engine/object_transform.h"
#include "game/engine/view/view_setup.h"

ViewPoint View_ProjectPoint(const CameraView& view, const LVec3& place) {
    constexpr i32 Nearest = 32;
    const LVec3 offset{place.x - view.position.x, place.y - view.position.y, place.z - view.position.z};
    const SVec3 way{i16(offset.x), i16(offset.y), i16(offset.z)};
    ViewPoint point{};
    if (way.x != offset.x || way.y != offset.y || way.z != offset.z) return point;  // cut to 16 bits, a way from end to end of a large level leads elsewhere
    i32 fade;
    u32 flag;
    // The depth is counted in steps of 4: a result of 8 gives 32, which is still too near, and 9
    // gives 36.
    point.depth = 4 * Gte_ProjectPoint(way, point.screen, fade, flag);
    point.valid = !(flag & GteFlag::Error) && point.depth > Nearest;
    return point;
}

ViewPoint View_LoadAndProject(const CameraView& view, const LVec3& place) {
    Gte_LoadViewRotation(view);
    return View_ProjectPoint(view, place);
}
