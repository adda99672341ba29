/*
 * Draws a dark patch on the ground under the karts for each player's view. Size and tilt come from
 * a kart's height and the ground's normal, and are calculated once per call for all views. Each
 * view then rejects far, hidden or faded shadows, projects a grid of three by three points with
 * the GTE, and links four textured quads into the ordering table. Sizes and view positions are
 * multiplied by 4 for the GTE, so the depths it returns are too.
 */
#include "game/draw/kart_shadows.h"

#include "core/ids/object.h"
#include "game/draw/extra_pictures.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/transform.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_splits.h"
#include "psx/gte/precise_camera.h"
#include "psx/gte/precision_cache.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <optional>
#include <vector>

using namespace ids;

namespace {
constexpr i32 FarthestAxis = 8191, FarthestAxisSmall = 1500, BehindView = -208, FullDepth = 383, NoDepth = 512;
constexpr u32 PacketWords = 10, QuadsPerShadow = 4, Drivers = 8;
constexpr u32 NearShade = 0x1F, SemiTransparentQuad = 0x2E000000;
constexpr u16 SubtractBlend = 2 << 5, BlendBits = 3 << 5;
constexpr i32 Half[3] = {40, 52, 41};  // from the middle of the shadow: to each side, ahead, and behind

struct Shadow {
    i32 half[3];
    Matrix rotation;
    bool drawn;
};

// Textures for one side of a shadow; the other side mirrors them.
struct ShadowTextures {
    TextureLayout ahead, behind;
};
// The coordinates of the shadow's icons end one past the last texels, so filtering would add foreign texels.
TextureLayout upToLastTexels(TextureLayout icon) {
    --icon.u1, --icon.u3;
    --icon.v2, --icon.v3;
    return icon;
}

// Stands in for pictures that the disc has under other names: a quarter of a rounded rectangle, whose brightness says how dark the shadow is.
constexpr VramRect OwnAhead = {896, 448, 24, 24}, OwnBehind = {896, 448 + 24, 24, 24};  // places in the renderer's extra page
// The left column is the shadow's outer side. The outer end is the top row if `ahead`, else the
// bottom row.
bool loadQuarter(const VramRect& place, bool ahead) {
    constexpr float Roundness = 5, Steepness = 9;
    constexpr u16 Brightest = 31, GreyStep = 0x0421, Blended = 0x8000;
    std::vector<u16> texels;
    for (i32 y = 0; y < place.height; ++y)
        for (i32 x = 0; x < place.width; ++x) {
            const float across = 1 - (float(x) + 0.5f) / float(place.width), down = (float(y) + 0.5f) / float(place.height), along = ahead ? 1 - down : down;
            const float edge = std::pow(std::pow(across, Roundness) + std::pow(along, Roundness), 1 / Roundness);  // below 1 inside the shadow
            // Full brightness is reached where `edge` is at most 8/9, which leaves a soft rim.
            // Midway along the outer side, the first texel has `across` 0.979, so 0.0208 * 9 * 31
            // gives shade 5.
            const u16 shade = u16(std::clamp((1 - edge) * Steepness, 0.f, 1.f) * Brightest);
            // The step puts the same 5-bit shade into red, green and blue. The GPU leaves out
            // texels of 0, and the top bit makes the others blend.
            texels.push_back(shade ? u16(Blended | shade * GreyStep) : u16(0));
        }
    return Gpu_LoadExtraPicture(place, texels.data());
}
std::optional<ShadowTextures> ownTextures() {
    static bool s_isLoaded;
    s_isLoaded = s_isLoaded || (loadQuarter(OwnAhead, true) && loadQuarter(OwnBehind, false));
    if (!s_isLoaded) return {};
    return ShadowTextures{ExtraPicture_Icon(OwnAhead).layout, ExtraPicture_Icon(OwnBehind).layout};
}

std::optional<ShadowTextures> findTextures() {
    const IconEntry* const ahead = Icon_FindByName("shadow0");
    const IconEntry* const behind = Icon_FindByName("shadow1");
    // One missing icon is enough to replace both, so the two halves of a shadow come from the same
    // source.
    if (!ahead || !behind) return ownTextures();
    return ShadowTextures{upToLastTexels(ahead->layout), upToLastTexels(behind->layout)};
}

Shadow shadowOf(const Driver& driver, const Instance& kart) {
    // `groundY` counts 256 to a world unit. Karts 256 or more units above the ground, or more than
    // 9 below it, get the empty result, whose `drawn` is false.
    const i32 height = kart.matrix.t.y * 256 - driver.groundY;
    if (height > 0xFFFF || height >> 8 < -9) return {};
    const i32 size = 256 - std::max(height >> 8, 0);
    Shadow out{{}, {}, true};
    // The division by 64 leaves the factor 4 that projectGrid expects: on the ground 40 * 256 / 64
    // is 160, and at a height of 128 units it is 80.
    for (int i = 0; i < 3; ++i) out.half[i] = Half[i] * size / 64;
    Matrix_FromUpAndYaw(out.rotation, driver.groundNormal, driver.headingYaw);
    return out;
}

u32 shadeAt(i32 depth, i32 projection) {
    // Beyond 383 the shade falls evenly: depth 448 gives 64 * 31 >> 7, which is 15, and from 508
    // on it is 0. Projections above 256 skip this fade.
    if (projection > 256 || depth <= FullDepth) return NearShade;
    return u32(std::max((NoDepth - depth) * 31 >> 7, 0));
}

void projectGrid(const CameraView& view, const Instance& kart, const Shadow& shadow, const LVec3& place, u32 (&screen)[9], i32& depth) {
    constexpr int Scale = 2;  // `place` and `half` are multiplied by 2 to this power
    Matrix drawn;
    Matrix_Compose(drawn, view.matrix, shadow.rotation);
    Gte_LoadViewRotation(view);
    Gte_SetMatrix(gte.rt, drawn);
    gte.tr[0] = place.x;
    gte.tr[1] = place.y;
    gte.tr[2] = place.z;
    GteMatrix rotation{};
    std::copy(&shadow.rotation.m[0][0], &shadow.rotation.m[0][0] + 9, &rotation.m[0][0]);
    const i32 position[3] = {kart.matrix.t.x, kart.matrix.t.y, kart.matrix.t.z};
    PreciseObject_RegisterMatrix(view.number, gte.transform[0], rotation, position, &kart, Scale);
    // Full size gives x of -160, 0, 160 and z of 208, 0, -164. The points are numbered row by row
    // from the front, so 4 is the middle.
    const i16 x[3] = {i16(-shadow.half[0]), 0, i16(shadow.half[0])}, z[3] = {i16(shadow.half[1]), 0, i16(-shadow.half[2])};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) GeomLib_LoadVertex(column, {x[column], 0, z[row]});
        Gte_Execute(GteCommand::RTPT);
        for (int column = 0; column < 3; ++column) PreciseXY_HandOver(column, screen[row * 3 + column]);
        // After RTPT this register holds the depth of the second vertex, here the shadow's middle,
        // which sorts all four quads.
        if (row == 1) depth = gte.sz[2];
    }
}

void addQuad(PrimArena& arena, u32* entry, const u32 (&screen)[9], u32 quad, const TextureLayout& texture, u32 colour) {
    // Quads 0 and 1 lie ahead and behind on one side, 2 and 3 on the other. Quad 3 starts at point
    // 4 and covers 4, 5, 7 and 8.
    const u32 mirrored = quad / 2, first = mirrored + quad % 2 * 3;
    u32* const packet = arena.cursor;
    arena.cursor = packet + PacketWords;
    const u16 page = u16((texture.page & ~BlendBits) | SubtractBlend);
    const u32 uv[4] = {texture.u0 | u32(texture.v0) << 8, texture.u1 | u32(texture.v1) << 8, texture.u2 | u32(texture.v2) << 8,
                       texture.u3 | u32(texture.v3) << 8};
    const u32 words[4] = {u32(texture.palette) << 16, u32(page) << 16, 0, 0};
    const u32 corner[4] = {first, first + 1, first + 3, first + 4};
    packet[0] = (PacketWords - 1) << 24;
    packet[1] = SemiTransparentQuad | colour;
    for (int i = 0; i < 4; ++i) {
        packet[2 + 2 * i] = screen[corner[i]];
        if (Pgeo_On()) PrecisionCache_CopyXY(&packet[2 + 2 * i], &screen[corner[i]], screen[corner[i]]);
        // On the mirrored side, `i ^ 1` swaps left and right texture coordinates. The palette and
        // page belong to the first and second corner of the packet, so `words` isn't swapped.
        packet[3 + 2 * i] = words[i] | uv[u32(i) ^ mirrored];
    }
    GpuShim_AddPrim(entry, packet);
}

LVec3 placeInView(const CameraView& view, const LVec3& way) {
    LVec3 out;
    Vec_Rotate32By({way.x * 4, way.y * 4, way.z * 4}, out, view.matrix);
    return out;
}

void drawShadow(PrimArena& arena, const CameraView& view, Instance& kart, const Shadow& shadow, const ShadowTextures& textures) {
    const LVec3& t = kart.matrix.t;
    const LVec3 way = {t.x - view.position.x, t.y - view.position.y, t.z - view.position.z};
    const i32 farthest = std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)});
    if (farthest > (view.projectionDistance <= 256 ? FarthestAxisSmall : FarthestAxis)) return;
    const LVec3 place = placeInView(view, way);
    // `place` is in quarter units, so the limit is 52 units behind the view. The front of such a
    // shadow may still be in sight.
    if (place.z < BehindView) return;
    // `nearFade` counts in 4096ths: at 1024 a shade of 31 becomes 23. A shade of 0 would subtract
    // nothing, so no packet is spent on it.
    const u32 shade = shadeAt(place.z / 4, view.projectionDistance) * u32(4096 - kart.views()[view.number].nearFade) / 4096;
    if (!shade) return;
    static u32 screen[9];  // not on the stack: precise copies of the screen positions are found by their addresses
    i32 depth = 0;
    projectGrid(view, kart, shadow, place, screen, depth);
    u32* const entry = View_WorldEntry(view, (depth >> 8) + kart.otBiasNear);
    for (u32 quad = 0; quad < QuadsPerShadow; ++quad) addQuad(arena, entry, screen, quad, quad % 2 ? textures.behind : textures.ahead, shade * 0x010101);
}
}  // namespace

void Kart_DrawShadows(GameState& game) {
    const auto textures = findTextures();
    PrimArena& arena = game.drawBuffer->primitives;
    if (!textures) return;
    Shadow shadows[Drivers] = {};
    for (u32 i = 0; i < Drivers; ++i)
        if (const Driver* const driver = game.drivers[i]; driver && driver->kartInstance) shadows[i] = shadowOf(*driver, *driver->kartInstance);
    for (i32 v = 0; v < game.playerCount; ++v) {
        // One check per view covers 8 * 4 * 10 = 320 words, because addQuad moves the cursor
        // without a check. Too little space ends the remaining views too.
        if (arena.end.get() - arena.cursor.get() < i32(Drivers * QuadsPerShadow * PacketWords)) return;
        for (u32 i = 0; i < Drivers; ++i) {
            if (!shadows[i].drawn) continue;
            Instance& kart = *game.drivers[i]->kartInstance;
            if (kart.views()[v].flags & InstanceFlag::Drawn && !(kart.flags & InstanceFlag::Hidden))
                drawShadow(arena, game.viewRecords[v], kart, shadows[i], *textures);
        }
    }
}
