/*
 * Draws foam as two mirrored strips that curve from a kart's nose round its sides and trail off
 * behind it. Wakes_Draw works out speed and strength once for each visible kart, and the pieces of
 * both sides derive their outline and brightness from these. The foam lies flat at the kart's
 * splitHeight, and its pieces share one entry of the ordering table.
 */
#include "game/draw/fx/wakes.h"

#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/view_point.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 One = 4096, Steps = 8;                       // Steps: pieces of each side of a wake, from the kart's nose to its end
constexpr i32 Widths[] = {One * 5 / 8, One, One * 3 / 2};  // inner edge, crest and outer edge of the foam

struct Wake {
    const Instance& kart;
    i32 speed, strength;  // 4096: of a fast kart, and in deep enough water
};

LVec3 pointOf(const Wake& wake, i32 side, i32 step, i32 width) {
    constexpr i32 Aside = 46, Ahead = 62, Spread = 56, Length = 150;
    // Half a turn in 8 steps leads from the nose past the side to the tail, while `behind` grows
    // with the square of the step and stretches the curve backwards. At full speed and width 4096,
    // step 0 lies at x 0, z 62, step 4 at 60, -37 and step 8 at 56, -212.
    const SinCos at = Math_SinCos(step * One / (2 * Steps));
    const i32 behind = step * step * wake.speed / (Steps * Steps);
    const i32 x = side * ((Aside * at.sine + Spread * behind) / One) * width / One;
    // Only points ahead of the kart's middle are widened lengthwise, so the tail is equally long
    // at all three widths.
    const i32 z = (Ahead * at.cosine - Length * behind) / One, along = z > 0 ? z * width / One : z;
    const auto& m = wake.kart.matrix.m;
    const LVec3& t = wake.kart.matrix.t;
    return {t.x + (m[0][0] * x + m[0][2] * along) / One, wake.kart.splitHeight, t.z + (m[2][0] * x + m[2][2] * along) / One};
}

u32 lightOf(const Wake& wake, i32 step) {  // the foam of a fast kart is bright at the nose and gone at the end
    constexpr i32 Resting = 40, Driving = 96;
    const i32 light = (Resting + (Driving - Resting) * wake.speed / One) * wake.strength / One;
    // At full speed and strength, steps 0, 4 and 8 give 96, 48 and 0; a resting kart keeps 40 all
    // round.
    return u32(light - light * step * wake.speed / (Steps * One)) * 0x010101;
}

void drawPiece(const Wake& wake, const CameraView& view, u32* entry, i32 side, i32 step) {
    constexpr int Words = 9;
    constexpr u32 Translucent = PolyCode::G4 | 2, Dark = 0;
    PrimArena& arena = Game().drawBuffer->primitives;
    ViewPoint point[2][std::size(Widths)];
    for (i32 end = 0; end < 2; ++end)
        for (std::size_t i = 0; i < std::size(Widths); ++i) {
            point[end][i] = View_ProjectPoint(view, pointOf(wake, side, step + end, Widths[i]));
            if (!point[end][i].valid) return;
        }
    const u32 light[2] = {lightOf(wake, step), lightOf(wake, step + 1)};
    // The two quads share the crest, whose light fades to nothing at the inner and the outer edge.
    for (const int edge : {0, 2})
        if (Packet_HasSpace(arena, Words))
            Packet_Add(arena, entry, DrawMode::Add, Translucent << 24 | light[0], point[0][1].screen, light[1], point[1][1].screen, Dark, point[0][edge].screen,
                       Dark, point[1][edge].screen);
}

i32 strengthOf(const Driver& driver, const Instance& kart) {
    constexpr i32 Deep = 12, High = 32;
    const i32 depth = kart.splitHeight - kart.matrix.t.y;
    // A depth of 6 gives half strength here, 12 or more the full one. Other karts keep all of
    // driver.wake down to depth 0 and lose it evenly until they are 32 above the surface.
    if (driver.kartFlags & KartFlag::ComputerDriven) return kart.flags & InstanceFlag::WaterSplit ? std::clamp(depth * One / Deep, 0, One) : 0;
    return driver.wake * std::clamp(depth + High, 0, High) / High;  // nothing stays below a kart that is carried away
}
}  // namespace

void Wakes_Draw(Thread* first, const CameraView& view) {
    constexpr i32 Fast = 12000, Farthest = 3000;
    Gte_LoadViewRotation(view);
    for (Thread* thread = first; thread; thread = thread->sibling) {
        const Driver* const driver = thread->object.as<Driver>();
        Instance* const kart = thread->instance;
        if (!driver || !kart || !(kart->views()[view.number].flags & ViewFlag::Visible)) continue;
        const Wake wake{*kart, std::min(std::abs(driver->speed) * One / Fast, One), strengthOf(*driver, *kart)};
        const ViewPoint middle = View_ProjectPoint(view, kart->matrix.t);
        if (!wake.strength || !middle.valid || middle.depth > Farthest) continue;
        u32* const entry = View_WorldEntry(view, middle.depth / 64 + kart->otBiasNear);
        for (const i32 side : {-1, 1})
            for (i32 step = 0; step < Steps; ++step) drawPiece(wake, view, entry, side, step);
    }
}
