// Every ground drives like plain road.
#include "game/world/surface.h"

const SurfaceRecord& Surface_For(i32) {
    static constexpr SurfaceRecord road{0, 256, 256, 256, 256, 256, 256, 256, 0, 0, 0, 0, {}, 0, nullptr, nullptr};
    return road;
}
