/*
 * Turns places of the world into points of the map picture and draws the track, the karts and the
 * warp balls there. Minimap_Draw chooses between one large map and a small one for each view, and
 * passes the choice on as a MapPicture. Every mark then goes through Minimap_DrawIcon and pointOn
 * to Map_PointIn, which reads the bounds and the orientation from the level's map record.
 * Minimap_Fit changes that same record in place, so it has to run before the level is drawn, and
 * after the icon table holds the two halves of the picture.
 */
#include "game/draw/hud/minimap.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/asks/custom_tracks.h"
#include "game/draw/hud/hub_map.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/map_fit.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/weapons/weapon_objects.h"
#include "psx/gpu/widescreen.h"
#include "renderer/vram.h"

#include <algorithm>
#include <span>

using namespace ids;

namespace {
// The scale at which an icon has its own size: half of it, 2048, draws an icon at half size.
constexpr i32 FullSize = 4096;

// Rounds down where plain division rounds towards 0, so that places just outside the map's bounds
// don't fall on its first row or column: -1000 / 2000 gives -1, not 0. This holds for b > 0 only,
// which Map_PointIn ensures.
i32 floorDivide(i64 a, i64 b) { return i32(a / b - (a % b < 0)); }

const MapRecord* mapOf(const LevelHeader* level) { return level && level->spawns ? level->spawns->map.get() : nullptr; }

PrimArena& arena() { return Game().drawBuffer->primitives; }

// Only a lone player's mark and a ghost in a time trial blink. With more players, each has the
// fixed colour of its driver number.
u32 colourOf(const Driver& kart, bool ghost) {
    const GameState& game = Game();
    if (ghost) return !(game.gameMode & GameMode::TimeTrial) ? u32(TextColour::Sapphire) : u32(Hud_Blinks() ? TextColour::White : TextColour::Red);
    if (game.playerCount > 1) return u32(TextColour::Player0 + (kart.driverId & 3));
    return Hud_Blinks() ? TextColour::Character0 : TextColour::Character0 + 1;
}

void drawRobots(const MapPicture& map, const Thread* thread) {
    for (; thread; thread = thread->sibling) {
        const Driver* const kart = thread->object.as<Driver>();
        if (!kart || (thread->flags & ThreadFlag::Dead)) continue;
        const i32 character = Globals().characterIds[kart->driverId & 7] & 15;
        // Kart positions have 8 more fraction bits than the map record's bounds, hence the shifts.
        // Robots get three quarters of the size of a player's mark.
        Minimap_DrawIcon(map, kart->position.x >> 8, kart->position.z >> 8, Icon::MapMarker, u32(TextColour::Character0 + character), FullSize * 3 / 4);
    }
}

// The size is divided before the conversion, so the result is already in pixels of the large or
// small map, relative to its upper left corner.
MapPoint pointOn(const MapPicture& map, i32 worldX, i32 worldZ) {
    const i32 width = map.record->width / map.shrink;
    const MapPoint at = Map_PointIn(*map.record, worldX, worldZ, width, map.record->height / map.shrink);
    return {Widescreen_ScaleAbout(at.x, width / 2), at.y};  // on a wide screen, the map's picture is narrower
}

// Draws a custom track that has no picture of its map as lines between its checkpoints.
void drawOutline(const MapPicture& map) {
    const LevelHeader& level = *Game().level;
    const std::span<const Checkpoint> points(level.checkpoints.get(), level.checkpointCount);
    for (const Checkpoint& point : points) {
        // A checkpoint whose successor isn't in the list has no line, which also keeps the index
        // below within the span.
        if (point.next >= points.size()) continue;
        const SVec3 &start = point.position, &end = points[point.next].position;
        const MapPoint from = pointOn(map, start.x, start.z), to = pointOn(map, end.x, end.z);
        // Two lines side by side, one pixel apart, make the outline thicker.
        for (i32 x = map.x; x < map.x + 2; ++x) Prim_AddLineF2(x + from.x, map.y + from.y, x + to.x, map.y + to.y, 0xC0C0C0, Game().textOtEntry, arena());
    }
}

void drawTrack(const MapPicture& map) {
    if (CustomTrack_Map() == TrackMap::Outline) return drawOutline(map);
    constexpr IconColours Plain = {{0x808080, 0x808080, 0x808080, 0x808080}};
    i32 y = map.y;
    for (const i32 half : {i32(Icon::TrackMap0), i32(Icon::TrackMap1)}) {
        const IconEntry* const icon = Game().iconTable[half];
        Prim_AddIconGT4(icon, map.x, y, arena(), Game().textOtEntry, Plain, 0, FullSize / map.shrink);
        // The second half starts where the first one ends. Without the first icon, half of the
        // record's height keeps the second one in its place.
        y += (icon ? icon->layout.v2 - icon->layout.v0 : map.record->height / 2) / map.shrink;
    }
}

u16 colourOf(const TextureLayout& layout, i32 u, i32 v) {
    return Texture_ColourAt(layout, u, v, [](i32 x, i32 y) { return g_vramMirror[y % kVramHeight][x % kVramWidth]; });
}

// Joins the halves into one grid, upper half first and row by row, which is the order that
// MapInk::at expects. A point counts as drawn if its colour isn't 0. A missing half, an empty one
// or two different widths give an empty result, which Minimap_Fit takes as a sign to leave the
// record alone.
MapInk inkOf(const IconEntry* const (&halves)[2]) {
    MapInk ink;
    for (const IconEntry* const half : halves) {
        if (!half || half->layout.page >= TexturePageLimit) return {};
        const TextureLayout& t = half->layout;
        const i32 width = t.u1 - t.u0, height = t.v2 - t.v0;
        if (width <= 0 || height <= 0 || (ink.width && ink.width != width)) return {};
        ink.width = width, ink.height += height;
        for (i32 v = 0; v < height; ++v)
            for (i32 u = 0; u < width; ++u) ink.points.push_back(colourOf(t, t.u0 + u, t.v0 + v));
    }
    return ink;
}

// All marks go into the same ordering-table entry, where what is added later lies further back.
// The track therefore comes last, or it would cover the marks.
void drawMap(const GameState& game, const MapPicture& map) {
    Minimap_DrawMarkedObjects(map, game.threadBuckets[Bucket::Player].first);
    Minimap_DrawMarkedObjects(map, game.threadBuckets[Bucket::Ghost].first);
    drawRobots(map, game.threadBuckets[Bucket::Robot].first);
    Minimap_DrawLinkedPairs(map, game.threadBuckets[Bucket::Tracking].first);  // behind the karts' marks, so that a larger one frames the kart that is chased
    if (game.gameMode & GameMode::Hub) HubMap_DrawMarkers(map);
    drawTrack(map);
}
}  // namespace

// Measures the distance of the place from each edge of the bounds, then picks by quarter turn
// which two distances run along the picture. Mirroring swaps only the horizontal one. With
// orientation 0, bounds of -1000 to 1000 and a width of 100, x = 0 gives 1000 * 100 / 2000 = 50.
// Places outside the bounds give points outside the picture; nothing is clamped.
MapPoint Map_PointIn(const MapRecord& map, i32 x, i32 z, i32 width, i32 height) {
    // At least 1, so that a record with empty bounds doesn't divide by 0.
    const i32 sizeX = std::max(map.maxX - map.minX, 1), sizeZ = std::max(map.maxZ - map.minZ, 1);
    const i32 right = x - map.minX, left = map.maxX - x, down = z - map.minZ, up = map.maxZ - z;
    const auto share = [](i32 part, i32 whole, i32 size) { return floorDivide(i64(part) * size, whole); };
    const bool isMirrored = map.orientation & Map_Mirrored;
    switch (map.orientation & 3) {
    case 0: return {share(isMirrored ? left : right, sizeX, width), share(down, sizeZ, height)};
    case 1: return {share(isMirrored ? up : down, sizeZ, width), share(left, sizeX, height)};
    case 2: return {share(isMirrored ? right : left, sizeX, width), share(up, sizeZ, height)};
    default: return {share(isMirrored ? down : up, sizeZ, width), share(right, sizeX, height)};
    }
}

void Minimap_Fit(const GameState& game, const LevelHeader& level) {
    MapRecord* const map = level.spawns ? level.spawns->map.get() : nullptr;
    if (!map || CustomTrack_Map() != TrackMap::Picture) return;
    Vram_InvalidateRect(0, 0, kVramWidth, kVramHeight);
    const MapInk ink = inkOf({game.iconTable[Icon::TrackMap0].get(), game.iconTable[Icon::TrackMap1].get()});
    if (!ink.width) return;
    if (game.gameMode & GameMode::Hub) {
        Map_FitHub(*map, ink, Map_PlacesOfHub({level.instances.get(), level.instanceCount}), game.levelId - Level::PrismHollow);
    } else {
        std::vector<SVec3> places;
        for (const Checkpoint& point : std::span(level.checkpoints.get(), level.checkpointCount)) places.push_back(point.position);
        Map_FitTrack(*map, ink, places);
    }
    // From here on the record's size is that of the picture in texels, even if the fit has kept
    // the bounds as they were.
    map->width = i16(ink.width), map->height = i16(ink.height);
}

void Hud_WorldToMinimap(const MapRecord& map, i32& x, i32& z) {
    constexpr i32 ThreePlayersX = -60, ThreePlayersY = 10;  // moves the map into the quarter of the screen that three players leave free
    const MapPoint at = Map_PointIn(map, x, z, map.width, map.height);
    const bool three = Game().playerCount == 3;
    x = at.x + map.offsetX + (three ? ThreePlayersX : 0);
    z = at.y + map.offsetY + (three ? ThreePlayersY : 0);
}

void Minimap_DrawIcon(const MapPicture& map, i32 worldX, i32 worldZ, i32 icon, const IconColours& colours, i32 scale) {
    const IconEntry* const entry = Game().iconTable[icon];
    if (!entry) return;
    const MapPoint at = pointOn(map, worldX, worldZ);
    // For an icon 8 texels wide, a scale of 3072 on a small map gives size 1536 and a width of 3
    // pixels. Half of the width and height is taken off below, to put the middle on the place.
    const i32 size = scale / map.shrink, width = (entry->layout.u1 - entry->layout.u0) * size / FullSize,
              height = (entry->layout.v2 - entry->layout.v0) * size / FullSize;
    Prim_AddIconGT4(entry, map.x + at.x - width / 2, map.y + at.y - height / 2, arena(), Game().textOtEntry, colours, 0, size);
}
void Minimap_DrawIcon(const MapPicture& map, i32 worldX, i32 worldZ, i32 icon, u32 colour, i32 scale) {
    Minimap_DrawIcon(map, worldX, worldZ, icon, Font_Colours(colour), scale);
}

void Minimap_DrawMarkedObjects(const MapPicture& map, const Thread* thread) {
    for (; thread; thread = thread->sibling) {
        const Driver* const kart = thread->object.as<Driver>();
        if (!kart || !thread->instance || (thread->flags & ThreadFlag::Dead) || thread->modelIndex == Model::None) continue;
        const bool ghost = thread->modelIndex == Model::GhostKart;
        // A ghost has no mark until it has started.
        if (ghost && !kart->ghostStarted) continue;
        const u32 hit = PlayerColour_Fade(*kart);
        // A kart that was just hit shows one fading colour on all four corners instead of its
        // usual colours.
        const IconColours colours = kart->hitShake ? IconColours{{hit, hit, hit, hit}} : Font_Colours(colourOf(*kart, ghost));
        Minimap_DrawIcon(map, kart->position.x >> 8, kart->position.z >> 8, Icon::MapMarker, colours, FullSize);
    }
}

void Minimap_DrawLinkedPairs(const MapPicture& map, const Thread* thread) {
    for (; thread; thread = thread->sibling) {
        // The model is what shows that the thread's object is a WarpBall, so this test has to come
        // before the object is used as one.
        if (thread->modelIndex != Model::WarpBall || !thread->instance || (thread->flags & ThreadFlag::Dead)) continue;
        if (const Driver* const target = thread->object.as<WarpBall>()->chase.target)
            Minimap_DrawIcon(map, target->position.x >> 8, target->position.z >> 8, Icon::MapMarker, Hud_Blinks() ? TextColour::Red : TextColour::White,
                             2 * FullSize);
        // The instance's matrix is already in the units of the map's bounds, so it needs no shift,
        // unlike a kart's position.
        const LVec3& at = thread->instance->matrix.t;
        Minimap_DrawIcon(map, at.x, at.z, Icon::MapMarker, TextColour::Orange, FullSize);
    }
}

void Minimap_Draw(const GameState& game) {
    const MapRecord* const record = mapOf(game.level);
    if (!record || (game.gameMode & (GameMode::Battle | GameMode::Crystal)) || CustomTrack_Map() == TrackMap::Hidden) return;
    if (game.playerCount & 1) {  // one and three players leave space for a large map
        // Converts one corner of the bounds to the screen and takes off its point within the
        // picture. What remains is the picture's upper left corner, including the shift for three
        // players, whatever the orientation: if the corner lies at the picture's right edge, the
        // width is in both values and cancels out.
        i32 x = record->minX, y = record->minZ;
        const MapPoint corner = Map_PointIn(*record, x, y, record->width, record->height);
        Hud_WorldToMinimap(*record, x, y);
        return drawMap(game, {record, x - corner.x, y - corner.y, 1});
    }
    for (i32 i = 0; i < game.playerCount; ++i) {
        const HudSpot at = Hud_Place(game.viewRecords[i], Hud_Layout(game.playerCount).smallMap);
        drawMap(game, {record, at.x, at.y, 2});
    }
}
