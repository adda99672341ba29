/*
 * Darkens the ground with fading pieces of tyre mark, drawn between successive points of a wheel's
 * trail. Skids_Draw loads the view's rotation, then walks each driver's ring of points from the
 * newest backwards until the marks get too faint. A piece is made relative to the camera,
 * projected, shaded by its age and subtracted from the picture, so a brighter grey means a darker
 * mark.
 */
#include "game/draw/fx/skids.h"

#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_state.h"
#include "game/engine/geom_lib.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"
#include "psx/gte/pgeo.h"
#include "psx/gte/precision_cache.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace {
// Must be a power of two, since Skids_Draw wraps its indices with Pieces - 1 as a mask.
constexpr int Pieces = int(std::size(Driver{}.skids));
constexpr u32 Freshest = 127, Faintest = 16, UsualColour = 0x40;

// age: in frames. A mark loses half of its darkness within 1/30 s.
u32 greyAt(int age) {
    // Where frames(1) is 2, ages 0 to 3 give 127, 95, 63 and 47: the odd ages lie about halfway
    // between two halvings.
    const u32 grey = Freshest >> age / frames(1);
    return age % frames(1) ? grey * 3 / 4 : grey;
}

// A mark colour of 0x40 keeps the grey as it is; 0x80 doubles it, up to 255.
u32 shade(const SkidMark& mark, u32 grey) { return std::min(grey * mark.colour / UsualColour, 255u) * 0x010101; }

bool loadCorners(const SkidMark& mark, const SkidMark& older, const CameraView& view, SVec3 (&corner)[4]) {
    constexpr i32 Farthest = 1500;
    const SVec3* const points[] = {&mark.inner, &mark.outer, &older.inner, &older.outer};
    for (int i = 0; i < 4; ++i) {
        const SVec3& p = *points[i];
        const i32 x = p.x - view.position.x, y = p.y - view.position.y, z = p.z - view.position.z;
        // The limit also keeps the differences within the 16 bits of a corner's coordinates.
        if (std::max({std::abs(x), std::abs(y), std::abs(z)}) >= Farthest) return false;
        corner[i] = {i16(x), i16(y), i16(z)};
    }
    return true;
}

// Draws the piece of a tyre mark between two successive points. The piece usually fades towards the older point.
void drawMark(const SkidMark& mark, const SkidMark& older, const CameraView& view, int age) {
    constexpr u32 TranslucentG4 = PolyCode::G4 | 2;
    constexpr int Words = 10, Nearest = 32, OverGround = 2;
    PrimArena& arena = Game().drawBuffer->primitives;
    SVec3 corner[4];
    static GeomProjection on;  // not on the stack: precise copies of the screen positions are found by their addresses
    if (!Packet_HasSpace(arena, Words) || !loadCorners(mark, older, view, corner)) return;
    GeomLib_ProjectQuad(corner, on);
    if (*std::min_element(gte.sz, gte.sz + 4, [](auto a, auto b) { return u16(a) < u16(b); }) <= Nearest) return;
    const u32 depth = (u32(gte.sz[0]) + gte.sz[1] + gte.sz[2] + gte.sz[3]) / 4;
    const u32 fresh = shade(mark, greyAt(age)), old = shade(older, greyAt(age + 1));
    u32* const entry = View_WorldEntry(view, i32(depth / 64) - OverGround);
    // Taken before Packet_Add, because the loop below needs the start of this packet.
    u32* const packet = arena.cursor;
    Packet_Add(arena, entry, DrawMode::Subtract, TranslucentG4 << 24 | fresh, on.screen[0], fresh, on.screen[1], old, on.screen[2], old, on.screen[3]);
    for (int i = 0; Pgeo_On() && i < 4; ++i) PrecisionCache_CopyXY(&packet[3 + 2 * i], &on.screen[i], on.screen[i]);
}
}  // namespace

void Skids_Draw(Thread* first, const CameraView& view) {
    Gte_LoadViewRotation(view);
    for (Thread* thread = first; thread; thread = thread->sibling) {
        const Driver* const driver = thread->object.as<Driver>();
        if (!driver || (driver->invisibleTicks && driver->driverId != view.number)) continue;
        for (int age = 0; age < Pieces - 1 && greyAt(age) >= Faintest; ++age) {
            // A negative index wraps too: skidIndex 0 with age 1 gives -1, which the mask turns
            // into the last element.
            const auto& marks = driver->skids[(driver->skidIndex - age) & (Pieces - 1)];
            const auto& older = driver->skids[(driver->skidIndex - age - 1) & (Pieces - 1)];
            for (std::size_t wheel = 0; wheel < std::size(marks); ++wheel)
                if (marks[wheel].flags && older[wheel].flags) drawMark(marks[wheel], older[wheel], view, age);
        }
    }
}
