/*
 * Takes the recorded movers one by one, holds the kart near each for a while, lets it go and
 * writes one row about the result. Movers report places and events into the shared state `s`;
 * RamTest_Step reads them and in each call chooses a target, holds the kart or watches it.
 * Attempts without an event are repeated with a longer hold.
 */
#include "game/world/dev/dev_ram_test.h"

#include "core/ids/kart.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_state.h"
#include "game/world/dev/dev_camera.h"
#include "game/world/kart/kart_states.h"
#include "game/world/weapons/mask.h"
#include "platform/plat.h"

#include <algorithm>
#include <cstdio>

using namespace ids;

namespace {
constexpr i32 Targets = 512;
constexpr i32 FirstWindow = 2500, MoreWindow = 900, WatchMs = 5999, AfterEventMs = 700, MostAttempts = 3;

struct Target {
    bool recorded;
    i32 radius;
    LVec3 place, motion;  // motion: movement in one frame
    u32 events;
};

struct {
    std::FILE* out;
    Target targets[Targets];
    // current: index into `targets`, -1 between targets; next: where the search for the following
    // target goes on.
    i32 current = -1, level = -1, next;
    i32 ms, lastRaceMs, window, attempts, distance;
    LVec3 approach;
    bool done;
    // state: the kart's first unusual KartState, -1: none; nearest: least distance to the mover; above: the kart's height above the mover then; firstEventMs:
    // 0: no event yet
    i32 state, nearest, above, firstEventMs;
    bool passed;
    u32 events;
} s;

// Leaves `window`, `attempts` and `approach` alone, since they outlast a single attempt. Zero can
// stand for no event in `firstEventMs` because watching starts only after `window` milliseconds.
void beginAttempt() {
    s.ms = s.nearest = s.above = s.firstEventMs = 0;
    s.state = -1;
    s.nearest = 0x7FFFFFFF;
    s.passed = false;
    s.events = 0;
}

void chooseTarget() {
    while (s.next < Targets && !s.targets[s.next].recorded) ++s.next;
    if (s.next == Targets) {
        std::fputs("done\n", s.out);
        std::fflush(s.out);
        s.done = true;
        return;
    }
    s.current = s.next++;
    s.window = FirstWindow;
    s.attempts = 0;
    s.distance = s.targets[s.current].radius + 500;
    s.approach = {};
    beginAttempt();
}

// Holds the kart at a distance from the target for the first `window` milliseconds of an attempt, usually behind a moving target.
void placeKart(Driver& d, const Target& target) {
    constexpr i32 Above = 40;
    const LVec3& way = target.motion;
    const i32 speed = Math_LengthFixed(way.x, 0, way.z);
    // A motion from 2 units up to `distance` gives the direction; otherwise the last approach
    // stays, or a spot at lower z if there is none. Radius 100 makes the distance 600, so a motion
    // of 30 along z holds the kart 600 units behind.
    if (speed >= 2 && speed <= s.distance)
        s.approach = {target.place.x - way.x * s.distance / speed, target.place.y, target.place.z - way.z * s.distance / speed};
    else if (!s.approach.x && !s.approach.z)
        s.approach = {target.place.x, target.place.y, target.place.z - s.distance};
    // Positions carry 8 fractional bits. Setting the previous position too leaves no movement
    // between the two.
    d.position = d.previousPosition = {s.approach.x << 8, (target.place.y + Above) << 8, s.approach.z << 8};
    d.rotation.y = i16(Math_Atan2(target.place.x - s.approach.x, target.place.z - s.approach.z) & 4095);
    Kart_StopMotion(d);
}

void watch(const Driver& d, const Target& target) {
    constexpr i32 Beyond = 300;
    const i32 x = (d.position.x >> 8) - target.place.x, y = (d.position.y >> 8) - target.place.y, z = (d.position.z >> 8) - target.place.z;
    if (const i32 distance = Math_LengthFixed(x, y, z); distance < s.nearest) s.nearest = distance, s.above = y;
    const i64 ax = target.place.x - s.approach.x, az = target.place.z - s.approach.z;
    // Projects the kart's offset from the target onto the line of approach: held 600 behind on z
    // and now 301 beyond, 301 * 600 / 600 gives 301, so it has passed. The maximum avoids a
    // division by zero.
    s.passed = s.passed || (x * ax + z * az) / std::max(Math_LengthFixed(i32(ax), 0, i32(az)), 1) > Beyond;
    const bool reacts = d.kartState != KartState::Driving && d.kartState != KartState::Drifting && d.kartState != KartState::Standing;
    if (s.state < 0 && reacts) s.state = d.kartState;
    if ((s.events || s.state >= 0) && !s.firstEventMs) s.firstEventMs = s.ms;
}

void finishAttempt() {
    const Target& t = s.targets[s.current];
    // The windows are 2500, 3400 and 4300, so each retry releases the kart after a longer hold. A
    // third attempt without an event is written, too.
    if (!s.firstEventMs && ++s.attempts < MostAttempts) {
        s.window += MoreWindow;
        return beginAttempt();
    }
    std::fprintf(s.out, "ram %d events %u state %d nearest %d passed %d at %d %d %d any %u above %d\n", s.current, t.events, s.state, s.nearest, s.passed,
                 t.place.x, t.place.y, t.place.z, s.events, s.above);
    std::fflush(s.out);
    s.current = -1;
}
}  // namespace

bool RamTest_IsOpen() {
    static const char* const path = DevEnv_Value("VEK_DEV_RAM");
    if (path && !s.out) s.out = Plat_Open(path, "w");
    return s.out;
}

void RamTest_Step(const DevRaceSettings& dev, const GameState& game, Driver& player) {
    constexpr i32 FromMs = 1500;
    if (!RamTest_IsOpen() || s.done || dev.raceMs < FromMs) return;
    static const bool masked = DevEnv_Value("VEK_DEV_RAM_STAR");
    if (masked && !(player.kartFlags & KartFlag::MaskOn)) Kart_BirthMaskWeapon(&player, true);
    if (s.level != game.levelId) s.level = game.levelId, s.current = -1, s.next = 0;
    // A clock that went back counts as 0 and a jump as at most 100, so neither can use up an
    // attempt at once.
    const i32 passed = std::clamp(dev.raceMs - s.lastRaceMs, 0, 100);
    s.lastRaceMs = dev.raceMs;
    if (s.current < 0) return chooseTarget();
    s.ms += passed;
    const Target& target = s.targets[s.current];
    if (s.ms < s.window) return placeKart(player, target);
    watch(player, target);
    // After an event at 3100 the watch goes on until the time exceeds 3800, so later events and a
    // smaller distance still reach the row.
    const bool isOver = s.firstEventMs ? s.ms > s.firstEventMs + AfterEventMs : s.passed || s.ms > s.window + WatchMs;
    if (isOver) finishAttempt();
}

const LVec3* RamTest_Target() { return s.out && !s.done && s.current >= 0 ? &s.targets[s.current].place : nullptr; }

void DevRam_RecordPosition(i32 mover, const LVec3& place, i32 radius) {
    if (mover < 0) return;
    i32(&position)[3] = g_devObjectPositions[mover % DevObjectCount];
    position[0] = place.x, position[1] = place.y, position[2] = place.z;
    if (mover >= Targets || !RamTest_IsOpen()) return;
    Target& t = s.targets[mover];
    // Motion needs two records; the first one only sets the place.
    if (t.recorded) t.motion = {place.x - t.place.x, place.y - t.place.y, place.z - t.place.z};
    t.recorded = true;
    t.radius = radius;
    t.place = place;
}

void RamTest_NoteEvent(i32 mover, u32 events) {
    // As unsigned numbers, negative movers are too large and drop out here as well.
    if (u32(mover) >= u32(Targets) || !s.out) return;
    s.targets[mover].events |= events;
    if (mover == s.current) s.events |= events;
}
