/*
 * Fills the background of the views with plain colours or with bands that tilt with the camera.
 * `Sky_DrawBackdrop` lays up to two fills per view, meeting at the horizon. `Sky_DrawHorizonBands`
 * works out the tilt once, then `addBand` makes a quad of each band, `clipTop` cuts off what lies
 * above the view, and `addTriangle` writes the rest as triangles. Everything goes into the last
 * entry of a view's ordering table.
 */
#include "game/draw/sky.h"

#include "game/draw/leaf_maths.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_state.h"
#include "game/engine/ordering_buffers.h"
#include "game/engine/picture/prims.h"
#include "psx/gte/pgeo.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr i32 LevelPitch = 2048;  // pitch of a camera that looks straight ahead
constexpr u32 LastEntry = OtEntriesPerView - 1;
constexpr i32 NextBuffer = 296;  // distance between the two frame buffers, in rows

struct SkyPoint {
    double x, y;
    u32 rgb;
};
using SkyQuad = SkyPoint[4];  // corners in order around the quad

u32 wordOf(const SkyPoint& p) { return u32(u16(std::lround(p.x))) | u32(u16(std::lround(p.y))) << 16; }

// Returns the number of points that are left.
int clipTop(const SkyQuad& quad, SkyPoint (&out)[5]) {
    // A straight cut through a band's quad adds at most two points and then removes at least one
    // corner, so five places are enough.
    int count = 0;
    for (int i = 0; i < 4; ++i) {
        const SkyPoint &a = quad[i], &b = quad[(i + 1) & 3];
        if (a.y >= 0) out[count++] = a;
        if ((a.y < 0) == (b.y < 0)) continue;
        // The fraction of the way from a to b where y is 0: from -10 to 30 it is 0.25, which
        // becomes the colour weight 1024 of 4096.
        const double t = a.y / (a.y - b.y);
        out[count++] = {a.x + (b.x - a.x) * t, 0, Color_Lerp(a.rgb, b.rgb, i32(t * 4096))};
    }
    return count;
}

void addTriangle(PrimArena& arena, u32* entry, const SkyPoint& a, const SkyPoint& b, const SkyPoint& c) {
    constexpr int FirstPosition = 2, PositionStep = 2;
    // A cursor exactly at the limit still gets a packet, so there must be room for one behind
    // `limit`.
    if (arena.cursor.get() > arena.limit.get()) return;
    // Kept from before the call, since adding the packet moves the cursor. The positions are its
    // words 2, 4 and 6, after the tag and the first colour.
    const u32* const packet = arena.cursor;
    const SkyPoint* const points[] = {&a, &b, &c};
    Prim_AddPolyG3(arena, entry, a.rgb, wordOf(a), b.rgb, wordOf(b), c.rgb, wordOf(c));
    if (!Pgeo_Vertices()) return;
    for (int i = 0; i < 3; ++i) {
        const u32* const word = packet + FirstPosition + PositionStep * i;
        PrecisionCache_StoreXY(word, float(points[i]->x), float(points[i]->y), 0, *word);
    }
}

struct Tilt {
    double middle, rise;  // y of the horizon in the middle, and how much higher the left edge is
};

void addBand(const CameraView& view, PrimArena& arena, const Tilt& tilt, const HorizonBand& band) {
    // With the middle at 120, a band top of -20 and a rise of 5, the upper edge runs from 95 at
    // the left to 105 at the right.
    const double right = view.width, top = tilt.middle + band.top, bottom = tilt.middle + band.bottom;
    const SkyQuad quad = {{0, top - tilt.rise, band.topColour},
                          {right, top + tilt.rise, band.topColour},
                          {right, bottom + tilt.rise, band.bottomColour},
                          {0, bottom - tilt.rise, band.bottomColour}};
    SkyPoint corner[5];
    const int count = clipTop(quad, corner);
    // The points form a fan around the first one: five give three triangles. A band wholly above
    // the view leaves none, and nothing is drawn.
    for (int i = 2; i < count; ++i) addTriangle(arena, view.ot + LastEntry, corner[0], corner[i - 1], corner[i]);
}

void addFill(PrimArena& arena, u32* entry, u32 rgb, const ScreenRect& rect) {
    // A horizon at the edge of the view leaves one of the two parts without rows; that fill is
    // skipped.
    if (rect.height > 0 && arena.cursor.get() <= arena.limit.get()) Prim_AddFill(arena, entry, rgb, rect);
}
}  // namespace

void Sky_DrawBackdrop(GameState& game) {
    const LevelHeader& level = *game.level;
    PrimArena& arena = game.drawBuffer->primitives;
    for (int i = 0; i < game.playerCount; ++i) {
        const CameraView& view = game.viewRecords[i];
        // Eight units of pitch move the horizon by one row: pitch 2128 in a view of 240 rows gives
        // 10 + 120 = 130. The clamp keeps both heights from going negative.
        const i32 horizon = std::clamp<i32>(((view.angles.x - LevelPitch) >> 3) + view.height / 2, 0, view.height);
        // Fills ignore the drawing offset and take places in video memory, so the row of the
        // buffer being built is added here.
        const i16 top = i16(view.y + NextBuffer * game.buildIndex);
        const u32 ground = level.horizon ? level.horizon->fillColour : level.clearColour;
        if (level.bgModeA) addFill(arena, view.ot + LastEntry, level.clearColour, {view.x, top, view.width, i16(horizon)});
        if (level.bgModeB) addFill(arena, view.ot + LastEntry, ground, {view.x, i16(top + horizon), view.width, i16(view.height - horizon)});
    }
}

void Sky_DrawHorizonBands(const CameraView& view, const Horizon& horizon, PrimArena& arena) {
    constexpr double Turn = 4096, Reach = 128;
    // Pitch 2304 moves the middle down by 256 * 120 / 1024 = 30 rows. A roll of 512 is an eighth
    // of a turn, whose tangent is 1, so the left edge rises by 128.
    const Tilt tilt = {(view.angles.x - LevelPitch) * 120 / 1024.0 + view.height / 2, std::tan(view.angles.z * 2 * std::numbers::pi / Turn) * Reach};
    for (const HorizonBand& band : horizon.bands) {
        addBand(view, arena, tilt, band);
        // Only the first band has the fill below it, from its bottom to two view heights further
        // down, so that a tilted horizon leaves no gap at the foot.
        if (&band != horizon.bands || !horizon.fillOn) continue;
        const i16 toTheFoot = i16(band.bottom + view.height * 2);
        addBand(view, arena, tilt, {band.bottom, toTheFoot, horizon.fillColour, horizon.fillColour});
    }
}
