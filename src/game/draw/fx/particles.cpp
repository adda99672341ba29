#include "game/draw/fx/particles.h"

#include "core/ids/game_mode.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_state.h"
#include "game/engine/geom_lib.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"
#include "psx/gpu/widescreen.h"
#include "psx/gte/pgeo.h"

#include <algorithm>
#include <cstring>

namespace {
using namespace ParticleAxes;
constexpr i32 One = 4096, Scale = 4;       // positions relative to the camera are in quarters of a world unit
constexpr u16 Roll = TailX, Tilt = TailZ;  // pictures keep their rotation where lines keep their tail

bool has(const Particle& particle, int axis) { return particle.axisMask >> axis & 1; }

struct Reach {
    i32 farthest = 30000;
    bool holds(const LVec3& p) const { return std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)}) <= farthest; }
};

// Sets `out` to a point relative to the camera; the three axes name the particle's values that hold the point. False: the point is too far away, or the
// particle belongs to an instance that this view doesn't show.
bool placeOf(const Particle& particle, const CameraView& view, int xAxis, int yAxis, int zAxis, LVec3& out) {
    const auto part = [&](int axis, i16 camera) { return (particle.axis[axis].value >> 6) - camera * Scale; };
    out = {part(xAxis, view.position.x), part(yAxis, view.position.y), part(zAxis, view.position.z)};
    if (Instance* const host = particle.instance) {
        if (!(host->views()[view.number].flags & ids::ViewFlag::Visible)) return false;
        out = {out.x + host->matrix.t.x * Scale, out.y + host->matrix.t.y * Scale, out.z + host->matrix.t.z * Scale};
    }
    return Reach{}.holds(out);
}

// A particle on an instance with ordering-table entries of its own uses those entries, any other particle uses the view's.
u32* entryFor(const Particle& particle, const CameraView& view, i32 depth) {
    if (Instance* const host = particle.instance) {
        const InstanceView& seen = host->views()[view.number];
        const i32 slot = depth >> (2 - std::clamp<i32>(seen.nearShift, 0, 2)) >> 5;
        if (seen.otBase && seen.slotFar > seen.slotNear)
            return static_cast<u32*>(console_ptr::decode(seen.otBase + 4 * u32(std::clamp<i32>(slot, seen.slotNear, seen.slotFar))));
    }
    return View_WorldEntry(view, (depth >> 8) + particle.depthBias);
}

void loadPoint(int slot, const LVec3& p) { GeomLib_LoadVertex(slot, {i16(p.x), i16(p.y), i16(p.z)}); }

void drawLine(Particle& particle, const CameraView& view, PrimArena& arena, const LVec3& place) {
    constexpr u32 ShadedLine = 0x50;
    LVec3 tail;
    if (!placeOf(particle, view, TailX, SizeB, TailZ, tail)) return;
    loadPoint(0, tail);
    loadPoint(1, place);
    loadPoint(2, place);
    Gte_Execute(GteCommand::RTPT);
    if (!gte.sz[1] || !gte.sz[2] || gte.sz[2] > Scale * particle.maxDepth) return;
    LineColours& colours = Particle_LineColours(particle);
    if (!(particle.flags & ParticleFlag::BlackTail)) colours.head = Particle_ColourWord(particle.axisMask, particle.flags, &particle) | ShadedLine << 24;
    u32* const words = arena.cursor + 1;
    words[0] = colours.tail | ShadedLine << 24;
    words[2] = colours.head & 0xFFFFFF;
    PreciseXY_HandOver(0, words[1]);
    PreciseXY_HandOver(1, words[3]);
    Packet_Link(arena, entryFor(particle, view, gte.sz[2]), 4);
}

const IconEntry* pictureOf(const Particle& particle) {
    if (!particle.frames || !particle.owner || particle.owner->count <= 0) return nullptr;
    const i32 frame = has(particle, Frame) ? particle.axis[Frame].value >> 8 : 0;
    return particle.frames[std::clamp(frame, 0, particle.owner->count - 1)];
}

struct Axes2 {
    i32 acrossX, acrossY, alongX, alongY;  // vectors from the picture's middle to two of its edges
};
// Smoke and dust shrink right before the camera, since a puff that the player drives through would cover the screen for a frame or two. 4096: full size
i32 sizeAt(i32 depth) {
    const int level = Game().overlayIndex;
    if (level != ids::Overlay::Race && level != ids::Overlay::Hub) return One;
    constexpr i32 Gone = 40 * Scale, Whole = 128 * Scale;
    return std::clamp((depth - Gone) * One / (Whole - Gone), 0, One);
}
Axes2 axesOf(const Particle& particle, const TextureLayout& icon, i32 size) {  // at full size, a texel is as large as a world unit
    const i32 sizeA = has(particle, SizeA) ? particle.axis[SizeA].value : One, sizeB = has(particle, SizeB) ? particle.axis[SizeB].value : sizeA;
    const i32 width = (icon.u1 - icon.u0) * Scale / 2 * sizeA / One * size / One;
    const i32 height = (icon.v2 - icon.v0) * Scale / 2 * sizeB / One * size / One;
    const i32 leaning = has(particle, Tilt) ? height * Math_Cos(particle.axis[Tilt].value) / One : height;
    const SinCos roll = has(particle, Roll) ? Math_SinCos(particle.axis[Roll].value) : SinCos{0, One};
    return {width * roll.cosine / One, width * roll.sine / One, -leaning * roll.sine / One, leaning * roll.cosine / One};
}

// The GTE's translation must be the middle of the picture.
void projectPicture(const Axes2& a, u32* firstXy) {
    const auto load = [&](int slot, int x, int y) { GeomLib_LoadVertex(slot, {i16(x * a.acrossX + y * a.alongX), i16(x * a.acrossY + y * a.alongY), 0}); };
    for (int i = 0; i < 3; ++i) load(i, i & 1 ? 1 : -1, i & 2 ? 1 : -1);
    Gte_Execute(GteCommand::RTPT);
    Prim_StoreScreenTriple(firstXy, 2);
    load(0, 1, 1);
    Gte_Execute(GteCommand::RTPS);
    PreciseXY_HandOver(2, firstXy[6]);
}

void drawPicture(Particle& particle, const CameraView& view, PrimArena& arena, const LVec3& place) {
    constexpr u32 BlendBits = TexturePageOpaque;
    const IconEntry* const icon = pictureOf(particle);
    if (!icon) return;
    loadPoint(0, place);
    Gte_Execute(GteCommand::RotateV0);
    const LVec3 middle = {gte.mac[1], gte.mac[2], gte.mac[3]};
    if (middle.z <= 0 || middle.z > Scale * particle.maxDepth) return;

    const GteMatrix toView = gte.rt;
    // Makes the picture lower, since the console's pixels are taller than wide, and narrower on a wide screen.
    gte.rt = {{{i16(One * Widescreen_Factor2048() / 2048), 0, 0}, {0, i16(One * 9 / 16), 0}, {0, 0, One}}, 0};
    gte.tr[0] = middle.x;
    gte.tr[1] = middle.y;
    gte.tr[2] = middle.z;
    u32* const words = arena.cursor + 1;
    const TextureLayout& t = icon->layout;
    projectPicture(axesOf(particle, t, sizeAt(middle.z)), words + 1);
    gte.rt = toView;
    for (i32& part : gte.tr) part = 0;
    if (gte.flag & GteFlag::Divide) return;

    const u32 page = (t.page & ~BlendBits) | (particle.flags & ParticleFlag::Translucent ? particle.flags & BlendBits : t.page & BlendBits);
    words[0] = Particle_ColourWord(particle.axisMask, particle.flags, &particle) | PolyCode::FT4 << 24;
    words[2] = t.u0 | u32(t.v0) << 8 | u32(t.palette) << 16;
    words[4] = t.u1 | u32(t.v1) << 8 | page << 16;
    words[6] = t.u2 | u32(t.v2) << 8;
    words[8] = t.u3 | u32(t.v3) << 8;
    Packet_Link(arena, entryFor(particle, view, middle.z), 9);
}
}  // namespace

void Particles_DrawView(const CameraView& view, Particle* first) {
    constexpr int MostWords = 9;
    PrimArena& arena = Game().drawBuffer->primitives;
    Gte_LoadViewRotation(view);
    for (Particle* particle = first; particle && Packet_HasSpace(arena, MostWords); particle = particle->next) {
        LVec3 place;
        if ((particle->view >= 0 && particle->view != view.number) || !placeOf(*particle, view, X, Y, Z, place)) continue;
        (particle->flags & ParticleFlag::Line ? drawLine : drawPicture)(*particle, view, arena, place);
    }
}

static void drawList(GameState& game, int list) {
    for (int i = 0; i < game.playerCount; ++i) Particles_DrawView(game.viewRecords[i], game.particleLists[list]);
}
void Particles_DrawAllViews(GameState& game) {
    if (game.renderFlags & ids::RenderFlag::Particles) drawList(game, 0);
}
void Particles_DrawHeat(GameState& game) {
    if (game.renderFlags & ids::RenderFlag::HeatParticles) drawList(game, 1);
}
