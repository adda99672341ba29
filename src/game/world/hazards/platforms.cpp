#include "game/world/hazards/platforms.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/transform.h"
#include "game/world/collision/coll.h"
#include "game/world/hazards/mover_effects.h"
#include "game/world/kart/kart_move.h"

#include <algorithm>

namespace {
using namespace ids;

// Chooses scale and shift so that the collision test makes a normal of length 4096 from two edges, each half a side long.
void setNormals(LevelBlock& deck, i64 halfSide) {
    constexpr int MostShift = 18;
    const i64 product = std::max<i64>(halfSide * halfSide, 1);
    int shift = MostShift;
    while (shift > 0 && (i64(4096) << shift) / product >= 0x7FFF) --shift;
    std::fill(std::begin(deck.normalScale), std::end(deck.normalScale), i16(std::min<i64>(((i64(4096) << shift) + product - 1) / product, 0x7FFF)));
    deck.normalShift = u8(shift);
}

// Karts that have to be put back need a checkpoint on the platform, too.
void takeCheckpointBelow(LevelBlock& deck, const SVec3& at) {
    constexpr i32 Inside = 1, Below = 1024;
    constexpr u8 NoPoint = 255;
    const CollQuery& query = Coll_SearchColumn({at.x, at.y - Inside, at.z}, {.above = 0, .below = Below});
    if (query.quadHits && query.hitQuad->checkpoint != NoPoint) deck.checkpoint = query.hitQuad->checkpoint;
}
}  // namespace

bool Platform_Is(const InstanceCollider& collider) {
    constexpr u8 Platform7 = 7, Platform8 = 8;
    return collider.kind == Platform7 || collider.kind == Platform8;
}

void Platform_LayDeck(LevelBlock& deck, LevelVertex* vertices, const InstanceCollider& platform, const Matrix& owner) {
    // Position of each vertex on the platform, in halves of a side.
    constexpr i8 Places[9][2] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}, {0, -1}, {-1, 0}, {0, 0}, {1, 0}, {0, 1}};
    const i32 half = platform.radius;
    const auto& m = owner.m;
    for (int i = 0; i < 9; ++i) {
        const auto& [across, down] = Places[i];
        const i32 x = (across * m[0][0] + down * m[0][2]) * half / 4096, z = (across * m[2][0] + down * m[2][2]) * half / 4096;
        vertices[i].position = {i16(platform.centre.x + x), platform.boxMax.y, i16(platform.centre.z + z)};
    }
    setNormals(deck, half);
    deck.quadFlags = QuadFlag::Floor;
    const i16 reach = i16(half * 3 / 2);  // covers the corners, however the platform is turned
    const SVec3& c = vertices[6].position;
    deck.boxMin = {i16(c.x - reach), c.y, i16(c.z - reach)};
    deck.boxMax = {i16(c.x + reach), c.y, i16(c.z + reach)};
    takeCheckpointBelow(deck, c);
}

void Platform_CarryKarts(const LevelBlock& deck, const LVec3& way) {
    constexpr i32 Fine = 256, StepTicks = 32;  // a kart's speed is its distance in 1/30 s, x 256
    const i32 ticks = Game().frameTicks;
    if (ticks <= 0) return;
    for (const Ptr<Driver> driver : Game().drivers) {
        if (!driver || driver->currentQuad.get() != &deck || !(driver->kartFlags & KartFlag::OnGround)) continue;
        const auto speed = [ticks](i32 distance) { return distance * Fine * StepTicks / ticks; };
        Kart_SetCarryVelocity(*driver, {speed(way.x), speed(way.y), speed(way.z)});
    }
}

void Platform_PushKarts(const InstanceCollider& platform) {
    const auto& m = platform.owner->live->matrix.m;
    const i32 axes[9] = {m[0][0], m[0][1], m[0][2], m[1][0], m[1][1], m[1][2], m[2][0], m[2][1], m[2][2]};
    const i32 reach = platform.radius + KartSphereRadius, extent[3] = {reach, 0, reach};
    for (const Ptr<Driver> driver : Game().drivers) {
        if (!driver) continue;
        const i32 height = (driver->position.y >> 8) + driver->sphereOffset.y;  // a kart whose middle is above the deck can drive onto the deck
        if (height >= platform.boxMax.y || height + KartSphereRadius < platform.boxMin.y) continue;
        const i32 x = (driver->position.x >> 8) - platform.centre.x, z = (driver->position.z >> 8) - platform.centre.z;
        const i32 inside[3] = {(x * m[0][0] + z * m[2][0]) / 4096, 0, (x * m[0][2] + z * m[2][2]) / 4096};
        if (std::max(std::abs(inside[0]), std::abs(inside[2])) < reach) Mover_PushKartOut(*driver, axes, inside, extent);
    }
}
