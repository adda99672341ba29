/*
 * Draws a small translucent triangle over the kart of each other player, as seen in one driver's
 * view. For each kart the loop measures the flat distance, projects a point above the kart into
 * the view and shrinks the triangle with distance. Its lower tip lies on the projected point.
 */
#include "game/draw/hud/player_arrows.h"

#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/view_point.h"
#include "game/engine/view/view_setup.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <iterator>

using namespace ids;

// `xy` packs two signed 16-bit screen coordinates, x in the low half. Only the x offset is scaled
// for widescreen. The u16 casts keep a negative x from spilling into y.
static u32 moved(u32 xy, i32 x, i32 y) { return u16(i16(xy) + Widescreen_ScaleAbout(x, 0)) | u32(u16(i16(xy >> 16) + y)) << 16; }

void Hud_DrawPlayerArrows(const Driver& driver) {
    constexpr i64 Near = 0x90000;
    constexpr i32 One = 4096, Words = 8, OverKart = 90;
    PrimArena& arena = Game().drawBuffer->primitives;
    if (driver.driverId >= std::size(Game().viewRecords)) return;
    const CameraView& view = Game().viewRecords[driver.driverId];
    const i32 largest = Game().playerCount < 3 ? 3 : 5;
    Gte_LoadViewRotation(view);
    for (int i = 0; i < Game().playerCount; ++i) {
        const Driver* const other = Game().drivers[i];
        if (!other || other == &driver || other->invisibleTicks || (other->kartFlags & KartFlag::Finished) || arena.cursor + Words >= arena.limit.get())
            continue;
        // The distance stays squared, so Near (0x90000) means 768 units.
        const i64 x = (other->position.x - driver.position.x) >> 8, z = (other->position.z - driver.position.z) >> 8, distance = x * x + z * z;
        if (distance <= Near) continue;
        const ViewPoint seen = View_ProjectPoint(view, {other->position.x >> 8, (other->position.y >> 8) + OverKart, other->position.z >> 8});
        // The shrinking stops at a quarter, from 12288 units on. With two players, the size goes
        // from 5 down to the minimum of 3.
        const i32 size = std::max(i32(One - std::min<i64>(distance / 0xC000, One * 3 / 4)) * 2 * largest / One, 3);
        if (!seen.valid) continue;
        const IconColours& colour = Font_Colours(u32(TextColour::Character0 + Globals().characterIds[i]));
        constexpr u32 Translucent = 2u << 24;
        Prim_AddPolyG3(arena, view.ot, (colour.corner[0] & 0xFFFFFF) | Translucent, moved(seen.screen, -size, -2 * size), colour.corner[1] & 0xFFFFFF,
                       moved(seen.screen, size, -2 * size), colour.corner[2] & 0xFFFFFF, seen.screen);
    }
}
