/*
 * Draws a band of light quad by quad: four corners on the circle are projected, the depth of the
 * first one chooses the place in the drawing order, and a textured or plain packet is added there.
 * LightBand_DrawInAllViews loads each view's rotation before it calls LightBand_Draw, which relies
 * on it for the projection.
 */
#include "game/world/light_band.h"

#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/view_point.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"

#include <algorithm>
#include <iterator>

namespace {
constexpr i32 One = 4096;
constexpr u32 Translucent = 2u << 24;

void addPictured(PrimArena& arena, u32* entry, const LightBand& band, const ViewPoint (&corner)[4]) {
    const TextureLayout& t = band.picture->layout;
    // Clears the page's own blend bits before setting additive blending, which for a textured quad
    // is chosen in the page word.
    const u32 page = (t.page & ~u32(TexturePageOpaque)) | PrimBlend::Add << 5;
    Packet_Add(arena, entry, PolyCode::GT4 << 24 | Translucent | band.lower, corner[0].screen, u32(t.u2 | t.v2 << 8) | u32(t.palette) << 16, band.lower,
               corner[1].screen, u32(t.u3 | t.v3 << 8) | page << 16, band.upper, corner[2].screen, u32(t.u0 | t.v0 << 8), band.upper, corner[3].screen,
               u32(t.u1 | t.v1 << 8));
}

void addPlain(PrimArena& arena, u32* entry, const LightBand& band, const ViewPoint (&corner)[4]) {
    // An untextured quad has no page word, so a draw mode command ahead of it chooses the
    // blending.
    Packet_Add(arena, entry, DrawMode::Add, PolyCode::G4 << 24 | Translucent | band.lower, corner[0].screen, band.lower, corner[1].screen, band.upper,
               corner[2].screen, band.upper, corner[3].screen);
}
}  // namespace

void LightBand_Draw(const LightBand& band, const CameraView& view) {
    constexpr int Words = 14;
    PrimArena& arena = Game().drawBuffer->primitives;
    // Stops when the arena has no room for another packet; the rest of the band is then missing in
    // this frame.
    for (i32 quad = 0; quad < band.quads && arena.cursor + Words < arena.limit.get(); ++quad) {
        ViewPoint corner[4];
        for (i32 i = 0; i < 4; ++i) {
            // Bit 0 of `i` picks the side and bit 1 the edge. With `from` 0 and `step` 256, quad 2
            // reaches from angle 512 to 768, where quad 3 begins, so neighbours join without a
            // gap.
            const i32 angle = band.from + (quad + (i & 1)) * band.step;
            corner[i] = View_ProjectPoint(view, {band.centre.x + band.radius * Math_Sin(angle) / One, band.centre.y + (i & 2 ? band.height : 0),
                                                 band.centre.z + band.radius * Math_Cos(angle) / One});
        }
        // A quad with even one corner that can't be projected is left out whole.
        if (!std::all_of(std::begin(corner), std::end(corner), [](const ViewPoint& c) { return c.valid; })) continue;
        u32* const entry = View_WorldEntry(view, corner[0].depth / 64);
        if (band.picture)
            addPictured(arena, entry, band, corner);
        else
            addPlain(arena, entry, band, corner);
    }
}

void LightBand_DrawInAllViews(const LightBand& band) {
    for (int number = 0; number < Game().playerCount; ++number) {
        const CameraView& view = Game().viewRecords[number];
        if (!view.ot || !Game().drawBuffer) return;  // no frame is being drawn yet
        Gte_LoadViewRotation(view);
        LightBand_Draw(band, view);
    }
}
