/*
 * Draws falling paper without storing a single piece: place, rotation and colour follow from a
 * piece's number, a fixed random sequence and a phase. Effect_DrawRingPass moves the number of
 * pieces and the phase of each view, then Effect_DrawRing repeats the random sequence and
 * computes, projects and draws one piece after another. Positions are relative to the camera, so
 * the paper goes wherever the view goes.
 */
#include "game/draw/fx/confetti.h"

#include "core/ids/game_mode.h"
#include "game/draw/average_depth.h"
#include "game/draw/fx/screen_edge.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_state.h"
#include "game/engine/geom_lib.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "game/engine/random.h"
#include "game/engine/view/view_setup.h"

#include <algorithm>
#include <cstdlib>

namespace {
// Values must fit into a byte; multiplied by an entry of `Channels`, a greater one would carry
// into the next colour.
constexpr u8 Brightness[32] = {0x39, 0x39, 0x3A, 0x3B, 0x3D, 0x3F, 0x41, 0x44, 0x47, 0x4B, 0x4F, 0x53, 0x58, 0x5D, 0x63, 0x69,
                               0x6F, 0x76, 0x7D, 0x85, 0x8D, 0x95, 0x9E, 0xA7, 0xB1, 0xBB, 0xC5, 0xD0, 0xDB, 0xE7, 0xF3, 0xFF};
constexpr u32 Channels[6] = {0x000001, 0x000100, 0x010000, 0x000101, 0x010100, 0x010001};  // a piece's colour is one of these, multiplied by a brightness

// world units: pieces fall through FallHeight, at distances from Nearest to Nearest + Spread around the camera
constexpr i32 FallHeight = 1024, Nearest = 300, Spread = 1023;
// Half the side of a piece, which thus measures 20 by 20 world units.
constexpr i32 HalfSize = 10;

// The corners run in a Z and not around the edge, as the console's four-cornered polygons need
// them.
struct Paper {
    SVec3 corner[4];
    u32 colour;
};

// `phase` grows while the paper falls. The flatter a piece lies, the brighter it is.
Paper paperAt(i32 number, i32 angle, u32 phase, u32 random) {
    // Bits 8 to 19 of `random` choose the direction from the camera, bits 20 to 29 the distance,
    // and bits 0 to 7 shift the height. With 4096 units to a full circle, a piece turns once in
    // 256 steps of `angle` and tilts once in 32.
    const SinCos around = Math_SinCos(i32(random >> 8 & 0xFFF)), turn = Math_SinCos(angle * 16), tilt = Math_SinCos(angle * 128);
    const i32 away = Nearest + i32(random >> 20 & Spread);
    // Piece 3 with a low byte of 10 has fallen 800 + 40 + 111 = 951 at phase 100. At phase 110 the
    // sum is 1031, so it starts again near the top with 7. The unsigned sum may overflow without a
    // jump, since 1024 divides 2^32.
    const i32 fallen = i32((phase * 8 + (random & 0xFF) * 4 + u32(number) * 37) % u32(FallHeight));
    const LVec3 centre = {around.sine * away >> 12, FallHeight / 2 - fallen, around.cosine * away >> 12};
    const auto part = [](i32 a, i32 b) { return a * b >> 12; };
    // Always level, so `corner` leaves out its y.
    const LVec3 across = {part(turn.cosine, HalfSize), 0, part(turn.sine, HalfSize)};
    const LVec3 along = {-part(part(turn.sine, tilt.sine), HalfSize), part(tilt.cosine, HalfSize), part(part(turn.cosine, tilt.sine), HalfSize)};
    const auto corner = [&](i32 a, i32 b) {
        return SVec3{i16(centre.x + a * across.x + b * along.x), i16(centre.y + b * along.y), i16(centre.z + a * across.z + b * along.z)};
    };
    // A sine of 2048 gives entry 16. The greatest sine, 4096, would give 32, hence the limit.
    const u32 bright = Brightness[std::min(std::abs(tilt.sine) >> 7, 31)];
    return {{corner(-1, -1), corner(1, -1), corner(-1, 1), corner(1, 1)}, bright * Channels[number % 6]};
}

void drawPaper(const CameraView& view, PrimArena& arena, const Paper& paper) {
    constexpr u32 TooNear = GteFlag::Divide | GteFlag::Depth;
    for (int i = 0; i < 3; ++i) GeomLib_LoadVertex(i, paper.corner[i]);
    Gte_Execute(GteCommand::RTPT);
    if (gte.flag & TooNear) return;
    // Saved before the fourth corner is projected, since RTPS pushes the queue on and puts its own
    // result into `sxy[2]`.
    u32 xy[4] = {gte.sxy[0].word, gte.sxy[1].word, gte.sxy[2].word, 0};
    GeomLib_LoadVertex(0, paper.corner[3]);
    Gte_Execute(GteCommand::RTPS);
    if (gte.flag & TooNear) return;
    xy[3] = gte.sxy[2].word;
    if (Screen_IsBeside(xy, view.width, view.height)) return;
    Gte_Execute(GteCommand::AVSZ4);
    constexpr i32 LastEntry = 1023;
    Prim_AddPolyF4(arena, view.ot + std::clamp(gte.mac[0] >> 18, 0, LastEntry), paper.colour, xy[0], xy[1], xy[2], xy[3]);
}
}  // namespace

void Effect_DrawRing(const CameraView& view, PrimArena& arena, const RingEffect& ring, u32 phase) {
    constexpr int PaperWords = 5;
    constexpr i32 AngleStep = 23;
    const AverageDepth depth;
    Gte_LoadViewRotation(view);
    // The same seed in every call gives a piece the same random number in each frame. Otherwise
    // the paper would jump about instead of falling.
    u32 random[2] = {0x3583FE30, 0x59B99549};
    i32 angle = i32(phase);
    for (i32 i = 0; i < ring.count && Packet_HasSpace(arena, PaperWords); ++i) {
        // Each piece takes four steps, since one step renews only a single byte of the random number.
        for (int skipped = 0; skipped < 3; ++skipped) GameRng_Step(random);
        angle += AngleStep;
        // Pieces with odd numbers rotate the other way.
        drawPaper(view, arena, paperAt(i, i & 1 ? -angle : angle, phase, GameRng_Step(random)));
    }
}

void Effect_DrawRingPass(GameState& game) {
    RingEffect& ring = game.ringEffect;
    if (!(game.renderFlags & ids::RenderFlag::Confetti)) return;
    // at 60 frames a second, the paper moves only in every second frame
    const bool frozen = (game.gameMode & ids::GameMode::AnyPause) || (fps60Mode && (game.frameCount & 1));
    // The direction comes from the target, so only the size of `step` matters. While frozen, the
    // paper is still drawn, but neither its count nor its phase changes.
    if (!frozen) ring.count = Math_StepToward(ring.target, ring.count, std::abs(ring.step));
    for (int i = 0; i < game.playerCount; ++i) {
        if (!frozen) ++ring.phase[i];
        Effect_DrawRing(game.viewRecords[i], game.drawBuffer->primitives, ring, ring.phase[i]);
    }
}
