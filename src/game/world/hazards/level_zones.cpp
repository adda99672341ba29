/*
 * Tests karts against zones and gates that are stored as lines of points, in levels with the
 * `Water` flag. `Kart_ZoneForceScale` weakens a force inside a zone. `Kart_EnterCrossedGate`
 * compares a kart's last two positions with the gates and stores the state to enter; for a
 * carrying gate it also stores `gateIndex`, which `Kart_FollowGate` needs to find the points
 * again. The latter moves the kart along them by `navProgress` and hands it back to normal driving
 * at the end.
 */
#include "game/world/hazards/level_zones.h"

#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_states.h"
#include "game/world/weapons/mask.h"

#include <span>

using namespace ids;

namespace {
constexpr u16 GroundOnly = 1;  // bit of LevelZone::flags: the closed gate ignores karts in the air

std::span<const LevelZone> zonesOf(ConsolePtr<ZoneTable> table) {
    const LevelHeader* const level = Game().level;
    // Without the flag the table isn't read at all, and the callers' loops get an empty span.
    if (!level || !(level->flags & LevelFlag::Water) || !table) return {};
    return {table->zones.get(), table->count};
}

// Position relative to a line. `along` and `aside` are distances multiplied by the line's length.
struct Offset {
    i64 along, aside, length;
};
// For a line from (0, 0) to (100, 0) and a kart at x 30, z 5, `along` is 3000, `aside` is -500 and
// `length` is 100: 30 units along the line and 5 beside it. Nothing is divided, so a line without
// length does no harm here, and i64 has room for the products.
Offset offsetFrom(const SVec3& from, const SVec3& to, const LVec3& place256) {
    const i64 dx = to.x - from.x, dz = to.z - from.z, x = (place256.x >> 8) - from.x, z = (place256.z >> 8) - from.z;
    return {x * dx + z * dz, x * dz - z * dx, Math_LengthFixed(i32(dx), 0, i32(dz))};
}
// Both sides are multiplied by the length, so no division is needed: 500 <= 100 * halfWidth holds
// from a half width of 5.
bool isWithin(const Offset& at, i32 halfWidth) { return std::abs(at.aside) <= at.length * halfWidth; }

bool crosses(const Driver& d, const LevelZone& gate, const SVec3* points) {
    const Offset before = offsetFrom(points[0], points[1], d.previousPosition), now = offsetFrom(points[0], points[1], d.position);
    const i32 height = (d.position.y >> 8) - points[0].y;
    // The gate stands at the first point, across the direction to the second. The kart must come
    // from behind it, so driving back through it doesn't count, and a kart that stops exactly on
    // the line isn't counted again in the next frame.
    return now.length && before.along < 0 && now.along >= 0 && isWithin(now, gate.halfWidth) && height >= gate.low && height <= gate.high;
}
}  // namespace

i32 Kart_ZoneForceScale(const Driver& d, i32 force) {
    constexpr u16 FewestPoints = 4;
    for (const LevelZone& zone : zonesOf(Game().level ? Game().level->zones : ConsolePtr<ZoneTable>{})) {
        // A kind from -1 to -100 is the percentage of the force that remains; other kinds don't
        // change the force.
        const SVec3* const points = zone.kind < 0 && zone.kind >= -100 && zone.pointCount >= FewestPoints ? zone.points.get() : nullptr;
        if (!points) continue;
        const Offset at = offsetFrom(points[0], points[zone.pointCount - 1], d.position);
        // `along` contains the length once already, so the far end of the zone is at the length
        // squared. The first zone that holds the kart decides: kind -40 turns a force of 1000 into
        // 400.
        if (at.length && at.along >= 0 && at.along <= at.length * at.length && isWithin(at, zone.halfWidth)) return force * -zone.kind / 100;
    }
    return force;
}

void Kart_EnterCrossedGate(Driver& d) {
    if (d.kartState != KartState::Driving && d.kartState != KartState::Drifting) return;
    const std::span<const LevelZone> gates = zonesOf(Game().level ? Game().level->gates : ConsolePtr<ZoneTable>{});
    for (const LevelZone& gate : gates) {
        const SVec3* const points = gate.pointCount >= 2 ? gate.points.get() : nullptr;
        if (!points || !crosses(d, gate, points)) continue;
        const bool isExcused = (gate.flags & GroundOnly) && (!(d.kartFlags & KartFlag::OnGround) || d.holdTicks);
        // The sign of the kind separates gates that carry a kart from closed ones.
        if (gate.kind >= 0) {
            d.gateIndex = i16(&gate - gates.data());
            d.steps[DriverSlot::EnterState] = callback<Kart_EnterGateState>;
        } else if (!isExcused) {
            d.steps[DriverSlot::EnterState] = callback<Kart_UseMask>;
        }
        // One crossed gate ends the search, even a closed gate that let the kart pass.
        return;
    }
}

void Kart_FollowGate(Thread* thread, Driver* driver) {
    constexpr i32 SlowestWay = 5120;
    Driver& d = *driver;
    const std::span<const LevelZone> gates = zonesOf(Game().level ? Game().level->gates : ConsolePtr<ZoneTable>{});
    const LevelZone* const gate = u32(d.gateIndex) < gates.size() ? &gates[u32(d.gateIndex)] : nullptr;
    const SVec3* const points = gate ? gate->points.get() : nullptr;
    // A kart that enters slowly or stands still is carried at this speed at least, so it does
    // reach the end.
    const i32 speed = std::max<i32>(d.speed, SlowestWay);
    d.navProgress += i32(i64(speed) * Game().frameTicks >> 5);
    i32 left = d.navProgress >> 8;
    // The way is measured from the first point again in each call. With segments of 100 and 50 and
    // 120 units covered, the first segment uses up 100, and the kart is placed 20 into the second.
    for (i32 i = 0; points && i + 1 < gate->pointCount; ++i) {
        const SVec3 &from = points[i], &to = points[i + 1];
        const i32 x = to.x - from.x, y = to.y - from.y, z = to.z - from.z, length = Math_LengthFixed(x, y, z);
        // Two equal points have no direction, and the division by the length below would fail.
        if (!length) continue;
        d.rotation.y = i16(Math_Atan2(x, z) & 4095);
        const bool isHere = left < length;
        // In a segment that is passed already this gives the end point. After the last segment the
        // kart therefore stands exactly on the last point.
        const auto on = [&](i32 start, i32 way) { return isHere ? (start << 8) + i32((i64(way) * left << 8) / length) : (start + way) << 8; };
        d.previousPosition = d.position;
        d.position = {on(from.x, x), on(from.y, y), on(from.z, z)};
        if (isHere) return Kart_PointAlongWay(d, speed);
        left -= length;
    }
    Kart_PointAlongWay(d, speed);
    // Reached at the end of the way, or at once if the gate has no points. Progress goes back to 0
    // so that the next gate starts at its first point.
    d.navProgress = 0;
    Driver_EnterDrivingState(thread, driver);
}
