/*
 * Places an instance for a menu by building its matrix from a screen position, a depth and a turn
 * angle, and sets up a kart's pose and tyres.
 */
#include "game/draw/model_stand.h"

#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/instance.h"
#include "game/engine/transform.h"

void ModelStand_Place(Instance& instance, const StandPlace& place) {
    constexpr i32 Projection = 256, FromAbove = 200;
    Matrix turned, faced;
    Matrix_FromAngles(turned, {0, i16(place.angle & 4095), 0});
    Matrix_FromAngles(faced, {i16((FromAbove - Math_Atan2(place.y, Projection)) & 4095), i16(-Math_Atan2(place.x, Projection) & 4095), 0});
    Matrix_Compose(instance.matrix, faced, turned);
    // Projection undoes this scaling: x 64 at depth 1024 gives 256, and 256 * 256 / 1024 is 64
    // again.
    instance.matrix.t = {place.x * place.depth / Projection, place.y * place.depth / Projection, place.depth};
}

void ModelStand_ShowKart(Instance& kart, bool hasTyres) {
    kart.animFrame = i16(Instance_GetAnimFrameCount(&kart, 0) / 2);  // the first frame steers to one side, the last to the other
    kart.flags = hasTyres ? kart.flags | ids::InstanceFlag::WithTyres : kart.flags & ~ids::InstanceFlag::WithTyres;
}
