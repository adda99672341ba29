/*
 * Draws stars, streaks of rain or snow around the camera, and streaks at clouds. Stars and drops
 * aren't stored one by one: each drawing replays a fixed random sequence, and the drops of a crowd
 * share one moving position and height, to which their own random offsets are added. A crowd is
 * moved before it is drawn, unless it is frozen, and the streaks then go through the GTE into an
 * entry of the view's ordering table.
 */
#include "game/draw/fx/weather.h"

#include "core/ids/game_mode.h"
#include "game/draw/fx/screen_edge.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_state.h"
#include "game/engine/geom_lib.h"
#include "game/engine/picture/packet.h"
#include "game/engine/random.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"
#include "psx/gte/pgeo.h"

#include <algorithm>

constexpr i32 LastEntry = 1023;  // number of the farthest entry in a view's ordering table

// Rain and snow move 30 times a second, also at 60 frames a second.
static bool isFrozen(const GameState& game) { return (game.gameMode & ids::GameMode::AnyPause) || (fps60Mode && (game.frameCount & 1)); }

namespace {
struct Sequence {  // random numbers; the sequence begins anew in each frame, so that every star and drop always gets the same ones
    u32 state[2];
    i32 next() { return i32(GameRng_Step(state)); }
    u32 byte() { return GameRng_Step(state) >> 24; }
};
constexpr Sequence StarSequence = {{0x30125400, 0x493583FE}}, RainSequence = {{0x3583FE30, 0x59B99549}};

SVec3 starDirection(Sequence& random, const StarField& field) {
    const i32 x = random.next() >> 20, height = random.next() >> std::min(20 + field.heightShift, 31), z = random.next() >> 20;
    const i32 y = field.halves ? height : std::abs(height);
    const i32 largest = std::max({std::abs(x), std::abs(y), std::abs(z)});
    // Adding a quarter of the two smaller parts to the largest approximates the length without a
    // square root. For (300, 400, 0) this gives 475, a factor of 35320 and the direction (2586,
    // 3449, 0), roughly 4096 long.
    const i32 size = largest + (std::abs(x) + std::abs(y) + std::abs(z) - largest) / 4;
    const i32 factor = 0x1000000 / std::max(size, 1);
    return {i16(x * factor >> 12), i16(y * factor >> 12), i16(z * factor >> 12)};
}

void drawStars(const CameraView& view, PrimArena& arena, const StarField& field) {
    constexpr u32 Dot = 0x68, BelowScreen = 0xD90200, RightOfScreen = 0x200;
    constexpr int DotWords = 2;
    Gte_LoadViewRotation(view);
    u32* const entry = view.ot + std::clamp<i32>(field.otIndex, 0, LastEntry);
    Sequence random = StarSequence;
    for (int i = 0; i <= field.count && Packet_HasSpace(arena, 2 * DotWords + 1); ++i) {
        GeomLib_LoadVertex(0, starDirection(random, field));
        // Taken before the star can be skipped, so that the stars after it keep their random
        // numbers.
        const u32 grey = random.byte() | 0x40;
        Gte_Execute(GteCommand::RTPS);
        const u32 xy = gte.sxy[2].word;
        // With y in the high half, one unsigned comparison drops both y above 217 and negative y,
        // which has the top bit set. The low half is tested in the same way for x below 0 or from
        // 512 on.
        if ((gte.flag & GteFlag::Depth) || xy >= BelowScreen || (xy & 0xFFFF) >= RightOfScreen) continue;
        Packet_Add(arena, entry, Dot << 24 | grey * 0x010101, xy);
    }
    if (Packet_HasSpace(arena, DotWords)) Packet_Add(arena, entry, DrawMode::Add, 0u);
}
}  // namespace

void Sky_DrawStars(CameraView* views, PrimArena& arena, const StarField& field, int viewCount) {
    for (int i = 0; i < viewCount; ++i) drawStars(views[i], arena, field);
}

void Sky_DrawStarsPass(GameState& game) {
    const StarField& field = game.starField;
    // A level without stars has zeros here; a count of 0 alone still draws one star.
    const bool none = !field.count && !field.halves && !field.heightShift && !field.otIndex;
    if ((game.renderFlags & ids::RenderFlag::Stars) && !none) Sky_DrawStars(game.viewRecords, game.drawBuffer->primitives, field, game.playerCount);
}

// A streak is a line from a drop's last position to its present one. A drop that leaves its box enters it again on the other side.

namespace {
// When an offset is added, the gap at bits 8-16 catches the carry out of x and the mask removes
// it, so x doesn't spill into z.
constexpr u32 BoxMask = 0x1FE00FF;  // bits of a position: x in bits 0-7, z in bits 17-24

struct StreakCrowd {
    int count;
    u32 position, motion;
    i32 height, heightStep;
    SVec3 corner;  // the box's corner with the smallest coordinates, relative to the camera or the cloud
    i32 scale;
    Sequence random;
};

SVec3 pointIn(const StreakCrowd& crowd, u32 position, i32 height) {
    const auto part = [&](u32 coordinate, i16 corner) { return i16((i32(coordinate) + corner) * crowd.scale); };
    return {part(position & 0xFF, crowd.corner.x), part(u32(height), crowd.corner.y), part(position >> 17 & 0xFF, crowd.corner.z)};
}

// The crowd comes by value, so a second call with the same crowd draws the same drops, in another
// colour or mode.
void drawStreaks(const CameraView& view, PrimArena& arena, u32* entry, StreakCrowd crowd, u32 colour, u32 drawMode) {
    constexpr u32 ShadedLine = 0x52;
    constexpr int LineWords = 4, ModeWords = 2;
    for (int i = 0; i < crowd.count && Packet_HasSpace(arena, LineWords + ModeWords + 1); ++i) {
        const u32 offset = crowd.random.byte() | crowd.random.byte() << 17;
        const i32 lift = i32(crowd.random.byte());
        const u32 now = (crowd.position + offset) & BoxMask, before = (crowd.position - crowd.motion + offset) & BoxMask;
        const i32 height = (crowd.height + lift) & 0xFF, heightBefore = (crowd.height - crowd.heightStep + lift) & 0xFF;
        // With a heightStep of -8, a height of 250 now and 2 before differ by 248, so the drop is
        // skipped in this frame.
        if (now - before != crowd.motion || height - heightBefore != crowd.heightStep)
            continue;  // a drop that enters the box anew on the other side would leave a streak across the whole box
        GeomLib_LoadVertex(0, pointIn(crowd, before, heightBefore));
        // RTPT projects three points and its flags cover them all, so the unneeded third gets a
        // copy of the present position instead of an old vertex that could set a flag.
        for (int slot : {1, 2}) GeomLib_LoadVertex(slot, pointIn(crowd, now, height));
        Gte_Execute(GteCommand::RTPT);
        if ((gte.flag & (GteFlag::Divide | GteFlag::Depth)) || Screen_IsBeside({gte.sxy[0].word, gte.sxy[1].word}, view.width, view.height)) continue;
        u32* const words = arena.cursor + 1;
        // The older end is black, which adds or subtracts nothing, so the streak fades out towards
        // its tail.
        words[0] = ShadedLine << 24;
        words[2] = colour & 0xFFFFFF;
        PreciseXY_HandOver(0, words[1]);
        PreciseXY_HandOver(1, words[3]);
        Packet_Link(arena, entry, LineWords);
    }
    // Added last, because a packet linked later into an entry is drawn earlier: the mode is then
    // set before the lines.
    if (Packet_HasSpace(arena, ModeWords)) Packet_Add(arena, entry, drawMode, 0u);
}

void moveOn(u32& position, u32 motion, i32& height, i32 heightStep) {
    position = (position + motion) & BoxMask;
    height += heightStep;
}

struct CloudColours {
    u32 blue, white;
};
CloudColours coloursAt(i32 depth) {  // the rain fades between depth 1024 and 3072
    constexpr i32 Clear = 1024;
    if (depth < Clear) return {0xFFC0C0, 0xFFFFFF};
    // At depth 2048 grey is 127, which gives 0x7F6060 and 0x7F7F7F; at 1024 it is 255, so the
    // colours join those of nearer rain without a jump.
    const u32 grey = u32(~((depth - Clear) >> 3)) & 0xFF;
    return {(grey - grey / 4) * 0x000101 | grey << 16, grey * 0x010101};
}

void drawCloud(const CameraView& view, int number, PrimArena& arena, const RainCloud& rain) {
    constexpr i32 Farthest = 3072;
    const Instance& cloud = *rain.cloud;
    const InstanceView& seen = rain.cloud->views()[number];
    const i32 depth = seen.translation.z;
    // The far limit matters to coloursAt too: at 3072 its grey would wrap round to 255.
    if (!seen.view || depth <= 0 || depth >= Farthest) return;
    Gte_LoadViewRotation(view);
    // The cloud's place in the view becomes the translation, so the crowd's box is placed relative
    // to the cloud and not to the camera.
    gte.tr[0] = seen.translation.x;
    gte.tr[1] = seen.translation.y;
    gte.tr[2] = depth;
    u32* const entry = View_WorldEntry(view, (depth >> seen.nearShift >> 6) + cloud.otBiasNear);
    const StreakCrowd crowd = {rain.streaks, rain.position, rain.motion, rain.height, rain.heightStep, {-128, -256, -128}, 1, StarSequence};
    const CloudColours colours = coloursAt(depth);
    drawStreaks(view, arena, entry, crowd, colours.blue, DrawMode::Add);
    drawStreaks(view, arena, entry, crowd, colours.white, DrawMode::Subtract);
}
}  // namespace

void Weather_DrawStreakClouds(CameraView* views, PrimArena& arena, RainCloud* first, int viewCount, bool frozen) {
    for (RainCloud* rain = first; rain; rain = rain->next) {
        if (!rain->cloud) continue;
        // Done before the loop over the views, so that two players see the same drops, moving at
        // the same speed as for one.
        if (!frozen) moveOn(rain->position, rain->motion, rain->height, rain->heightStep);
        for (int i = 0; i < viewCount; ++i) drawCloud(views[i], i, arena, *rain);
    }
}

void Weather_DrawStreakCloudPass(GameState& game) {
    if (!(game.renderFlags & ids::RenderFlag::CloudRain) || game.playerCount > 2) return;
    RainCloud* const first = game.pools[int(PoolId::Rain)].takenList.first.as<RainCloud>();
    Weather_DrawStreakClouds(game.viewRecords, game.drawBuffer->primitives, first, game.playerCount, isFrozen(game));
}

void Weather_DrawRain(CameraView& view, PrimArena& arena, Rain& rain, bool frozen) {
    constexpr i32 Scale = 6;  // world units for one step of a position
    if (!frozen) {
        rain.amount = Math_StepToward(rain.target, rain.amount, rain.step);
        moveOn(rain.position, rain.motion, rain.height, rain.heightStep);
    }
    if (rain.amount <= 0) return;
    Gte_LoadViewRotation(view);
    const auto& ahead = view.matrix.m[2];
    // Row 2 of the matrix is the direction of sight, with 4096 for one. Looking straight along z
    // shifts the box by 128, so z runs from 0 to 255, or 0 to 1530 world units, and no drops are
    // spent behind the camera.
    const SVec3 corner = {i16(-128 + ahead[0] / 32), -128, i16(-128 + ahead[2] / 32)};
    u32* const entry = view.ot + std::clamp(rain.otOffset, 0, LastEntry);
    const StreakCrowd crowd = {rain.amount, rain.position, rain.motion, rain.height, rain.heightStep, corner, Scale, RainSequence};
    for (u32 colour : rain.colour) drawStreaks(view, arena, entry, crowd, colour, rain.drawMode);
}

void Weather_DrawRainPass(GameState& game) {
    if ((game.renderFlags & ids::RenderFlag::Weather) && game.playerCount == 1)
        Weather_DrawRain(game.viewRecords[0], game.drawBuffer->primitives, game.rain[0], isFrozen(game));
}
