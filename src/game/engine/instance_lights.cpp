// The highlights of shiny models.
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/transform.h"
#include <algorithm>

namespace {
// Scales a vector to the length 4096; a vector of length 0 stays 0. The product needs 64 bits,
// since a part above 524287 times 4096 overflows 32.
SVec3 unit(const LVec3& v) {
    constexpr i32 One = 4096;
    const i32 length = Math_LengthFixed(v.x, v.y, v.z);
    if (length == 0) return {};
    return {i16(i64(v.x) * One / length), i16(i64(v.y) * One / length), i16(i64(v.z) * One / length)};
}
// Turns both directions into the space of the model and returns the one midway between them, which
// is where a surface must face to shine most. Opposite directions cancel out and give 0.
SVec3 halfway(const Matrix& inverse, const SVec3& light, const SVec3& eye) {
    const SVec3 a = GeomLib_ApplyMatrixShort(inverse, light), b = GeomLib_ApplyMatrixShort(inverse, eye);
    return unit({a.x + b.x, a.y + b.y, a.z + b.z});
}
void keepDirection(Instance& instance, const SVec3& light) {  // stores x and z in Instance::facing, which the drawing order uses
    // A full part of 4096 would become 128, which a signed byte can't hold, hence the limit of
    // 127.
    const auto byte = [](i16 part) { return u32(u8(std::clamp(part >> 5, -128, 127))); };
    instance.facing = (instance.facing & 0xFF00FF00u) | byte(light.x) | byte(light.z) << 16;
}

Matrix inverseOf(const SVec3& angles) {
    Matrix turned{}, inverse;
    Matrix_FromAngles(turned, angles);
    Matrix_InvertRigid(inverse, turned);
    return inverse;
}

}  // namespace

void Instance_SetViewLights(Instance* instance, const SVec3& angles, const SVec3& light) {
    const Matrix inverse = inverseOf(angles);
    for (int i = 0; i < Game().playerCount; ++i) {
        const CameraView& view = Game().viewRecords[i];
        const LVec3& at = instance->matrix.t;
        // The direction from the camera to the object, turned into the space of the camera like
        // the light below, so that the two can be added.
        const SVec3 eye = GeomLib_ApplyMatrixShort(view.cameraMatrix, unit({at.x - view.position.x, at.y - view.position.y, at.z - view.position.z}));
        const SVec3 seen = GeomLib_ApplyMatrixShort(view.cameraMatrix, light);
        instance->views()[i].highlight = halfway(inverse, seen, eye);
        // There is one `facing` for all views, so the value of the last player stays.
        keepDirection(*instance, GeomLib_ApplyMatrixShort(inverse, seen));
    }
}

void Instance_SetFixedLight(Instance* instance, const SVec3& angles, const SVec3& light) {
    // The direction of the eye is fixed here, so one highlight serves all views, and `facing`
    // isn't touched.
    const SVec3 highlight = halfway(inverseOf(angles), light, {0, 0, 4096});
    for (int i = 0; i < Game().playerCount; ++i) instance->views()[i].highlight = highlight;
}
