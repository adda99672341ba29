/*
 * Decides which buttons and stick position a pad reports while nobody holds it. DevPad_Override
 * asks its sources in a fixed order, and the first with an answer fills `out`; false means that no
 * source wanted the pad. The autopilot keeps a Pilot per port between frames: it finds the lane's
 * point nearest to the kart, picks a point further ahead, and turns the angle to it into steering,
 * pedals, hops and slides. In arenas a target replaces the lane. The timers run on the race time
 * from DevRaceSettings, not on frames.
 */
#include "game/world/dev/dev_pad.h"

#include "core/dev_race.h"
#include "core/dev_switches.h"
#include "core/dev_tools.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/job_watch.h"
#include "core/log.h"
#include "core/pad_script.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/world/dev/arena_pilot.h"
#include "game/world/dev/dev_ram_test.h"
#include "game/world/dev/dev_screen.h"
#include "game/world/dev/random_player.h"
#include "game/world/kart/kart_states.h"
#include "psx/pad/pad_frame.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <string>
#include <thread>
#include <vector>

using namespace ids;

namespace {
namespace Button {  // bits of DevPadOutput::buttons, which are 0 while a button is pressed
// The functions below collect pressed buttons as 1 bits, and invert them when they fill `out`.
constexpr u32 Right = 0x20, Down = 0x40, Left = 0x80, L1 = 0x400, R1 = 0x800, Circle = 0x2000, Cross = 0x4000, Square = 0x8000;
}
// Middle of the stick's range. A steering value from -127 to 127 is added to it, which gives 1 to
// 255.
constexpr u8 Straight = 128;
constexpr DevPadOutput Idle = {0xFFFF, Straight};
constexpr i32 HopMs = 100;

struct Pilot {
    // `node` is the lane's point nearest to the kart, `level` the level in which it was found. A
    // node of -1 makes findNode search the whole lane.
    i32 node = -1, level = -1;
    // stuckX and stuckZ are the place where the kart last made clear progress; stuckMs is the time
    // since then, without the time in which it was held.
    i32 stuckMs = 0, stuckX = 0, stuckZ = 0, lastMs = 0;
    // reverseMs and hopMs count down. hopPoint is the last point that caused a hop, so that a kart
    // that stays near it doesn't hop again and again.
    i32 reverseMs = 0, hopMs = 0, hopPoint = -1;
    // `recoveries` counts the times that the kart had to reverse since it last made progress.
    i32 recoveries = 0, detourMs = 0, detourSide = 1;
    i32 target = -1, heading = 0;
    i32 slideMs = 0, slideSide = 0;  // slideMs: time left for beginning a slide; slideSide: 1 left, -1 right
    LVec3 wanted{};                  // last target in an arena, which the autopilot prefers to keep
};
Pilot s_pilots[4];

struct Lane {
    const NavFrame* frames = nullptr;
    i32 count = 0;
    // Wraps negative indices too: with 100 points, -8 becomes 92. `count` must not be 0.
    const NavFrame& at(i32 index) const { return frames[(index % count + count) % count]; }
};

// Returns an empty lane if there is no level, no path, fewer than two points, or no valid pointer
// to them. Callers have to check `count` before they use at().
Lane laneOf(i32 number) {
    const LevelHeader* const level = Game().level;
    const ConsolePtr<NavPath>* const lanes = level ? Level_Part(level, level->lanes, 3) : nullptr;
    const NavPath* const path = lanes ? Level_Part(level, lanes[number]) : nullptr;
    if (!path || path->frameCount < 2) return {};
    const void* const frames = Level_Pointer(level, PsxSpace_ToConsole(path + 1), std::size_t(path->frameCount) * sizeof(NavFrame));
    return {static_cast<const NavFrame*>(frames), frames ? path->frameCount : 0};
}

// Squared distance in whole units; the kart's coordinates have 8 fraction bits. A difference in
// height counts double, so 10 units of height weigh as much as 20 units sideways. That makes a
// part of the lane above or below the kart a less likely match.
i64 distanceTo(const Driver& kart, const NavFrame& frame) {
    const i64 x = (kart.position.x >> 8) - frame.position.x, y = (kart.position.y >> 8) - frame.position.y, z = (kart.position.z >> 8) - frame.position.z;
    return x * x + 4 * y * y + z * z;
}

// Follows the kart with a window of 40 points, beginning 8 behind the last node, so that the pilot
// doesn't jump to another part of the lane that happens to pass nearby. Without a usable last node
// it searches the whole lane.
void findNode(Pilot& pilot, const Lane& lane, const Driver& kart) {
    constexpr i32 Behind = 8, Window = 40;
    constexpr i64 Lost = 3000 * 3000;
    const bool follows = pilot.node >= 0 && pilot.level == Game().levelId && kart.kartState != KartState::FollowPath;
    const i32 first = follows ? pilot.node - Behind : 0, count = follows ? std::min(Window, lane.count) : lane.count;
    i64 nearest = INT64_MAX;
    for (i32 i = first; i < first + count; ++i)
        if (const i64 distance = distanceTo(kart, lane.at(i)); distance < nearest) nearest = distance, pilot.node = (i + lane.count) % lane.count;
    pilot.level = Game().levelId;
    if (!follows || nearest < Lost) return;
    pilot.node = -1;  // the kart is far from this part of the lane, for example after loading a state
    // Runs at most once more: with a node of -1 `follows` is false, so the second call returns
    // before it gets here.
    findNode(pilot, lane, kart);
}

// The result is compared with a sum of squared lengths, so it is a square too. The pieces meet
// without a jump: 6000 / 12 = 500, squared 250000; 14411 / 12 = 1200, squared 1440000.
i64 lookAhead(i32 speed) {
    if (speed < 6000) return 250000;
    return speed < 14412 ? i64(speed / 12) * (speed / 12) : 1440000;
}

i32 headingTo(const SVec3& from, const SVec3& to) { return Math_Atan2(to.x - from.x, to.z - from.z); }
i32 turnBetween(i32 from, i32 to) { return Angle_Signed(to - from); }

// Distance of the lane from the straight line between two of its points, measured half-way.
i32 bend(const Lane& lane, i32 first, i32 last) {
    // `first` and `last` have to be unwrapped. On a lane with 100 points, 98 and 102 have their
    // middle at 100, which is point 0; the wrapped pair 98 and 2 would give point 50.
    const SVec3 &a = lane.at(first).position, &b = lane.at(last).position, &middle = lane.at((first + last) / 2).position;
    const i32 dx = b.x - a.x, dz = b.z - a.z, length = Math_LengthFixed(dx, 0, dz);
    // The cross product divided by the length is the distance from the line. Points at the same
    // place have no line, which counts as no bend.
    return length ? i32(std::abs(i64(middle.x - a.x) * dz - i64(middle.z - a.z) * dx) / length) : 0;
}

// Index of the lane's point to steer for; usually further ahead for a fast kart than for a slow one.
i32 aim(const Pilot& pilot, const Lane& lane, i32 speed) {
    constexpr i32 MostBend = 40, Least = 2;
    const i64 wanted = lookAhead(speed);
    i32 ahead = 1;
    // Example with a straight lane, points 300 units apart and 250000 wanted: each step adds
    // 90000, the third reaches 270000, and the kart steers for the fourth point.
    for (i64 walked = 0; ahead < lane.count && walked <= wanted; ++ahead) {
        const SVec3 &a = lane.at(pilot.node + ahead - 1).position, &b = lane.at(pilot.node + ahead).position;
        const i64 x = b.x - a.x, z = b.z - a.z;
        walked += x * x + z * z;
        // Beyond this bend the straight way to the target would cut the corner too far from the
        // lane. The first two points are accepted without the test, so that the target isn't too
        // close.
        if (ahead > Least && bend(lane, pilot.node, pilot.node + ahead) > MostBend) break;
    }
    return (pilot.node + ahead) % lane.count;
}

// A positive turn gives negative steering, which is left. A turn of 30 gives -50, one of 300 would
// give -140 and is limited to -127. Turns of up to 2 either way are ignored, which keeps the kart
// from wavering.
i32 steeringFor(i32 turn) {
    const i32 steer = turn > 2 ? -(40 + turn / 3) : turn < -2 ? 40 - turn / 3 : 0;
    return std::clamp(steer, -127, 127);
}

void watchForStuckKart(Pilot& pilot, const Driver& kart, i32 raceMs) {
    constexpr i32 Way = 300, Patience = 1500, ReverseTime = 1000;
    const i32 passed = raceMs - pilot.lastMs, x = kart.position.x >> 8, z = kart.position.z >> 8;
    pilot.lastMs = raceMs;
    // Leaves the timers alone when the time stands still, jumps back or leaps by 100 ms or more.
    // lastMs is already updated, so the next step is measured from here.
    if (passed < 1 || passed > 99) return;
    pilot.reverseMs = std::max(pilot.reverseMs - passed, 0);
    pilot.hopMs = std::max(pilot.hopMs - passed, 0);
    pilot.slideMs = std::max(pilot.slideMs - passed, 0);
    // A kart in these states doesn't stand still for lack of a way, so the time isn't counted
    // against it.
    const bool isHeld = kart.kartState == KartState::MaskGrabbed || kart.kartState == KartState::Spinning || kart.kartState == KartState::Blasted;
    pilot.detourMs = std::max(pilot.detourMs - passed, 0);
    // More than 300 units, x and z added up, count as progress and clear both the waiting time and
    // the recoveries.
    if (std::abs(x - pilot.stuckX) + std::abs(z - pilot.stuckZ) > Way) {
        pilot.stuckX = x, pilot.stuckZ = z;
        pilot.stuckMs = pilot.recoveries = 0;
    } else if (!isHeld && (pilot.stuckMs += passed) >= Patience) {
        // The count begins again from the same place, so a kart that still doesn't get away
        // reaches a second recovery 1500 ms later. That is when drive() puts a careful autopilot's
        // kart back on the lane.
        pilot.stuckMs = 0;
        pilot.reverseMs = ReverseTime;
        ++pilot.recoveries;
    }
}

// Sets the kart down 6 points ahead of its node and 32 units above the lane, facing the next
// point. The pilot is reset, because its node and timers belong to the old place.
void putBackOnLane(Pilot& pilot, const Lane& lane, Driver& kart) {
    constexpr i32 Ahead = 6, Lift = 32;
    const SVec3 &at = lane.at(pilot.node + Ahead).position, &next = lane.at(pilot.node + Ahead + 1).position;
    kart.position = kart.previousPosition = {at.x << 8, (at.y + Lift) << 8, at.z << 8};
    kart.rotation.y = i16(headingTo(at, next) & 4095);
    Kart_StopMotion(kart);
    pilot = {};
}

u32 hops(Pilot& pilot, const Driver& kart, const DevRaceSettings& dev) {
    // A squared distance: 160 units.
    constexpr i64 Near = 25600;
    for (std::size_t i = 0; i < dev.hopPoints.size(); ++i) {
        const i64 x = (kart.position.x >> 8) - dev.hopPoints[i].x, z = (kart.position.z >> 8) - dev.hopPoints[i].z;
        if (x * x + z * z >= Near || pilot.hopPoint == i32(i)) continue;
        pilot.hopPoint = i32(i);
        pilot.hopMs = HopMs;
    }
    // Holds the button for the first 100 ms of each period. With 3000 ms between hops, race time
    // 6050 leaves 50, so it is pressed.
    const bool regular = dev.hopEveryMs > 0 && dev.raceMs % dev.hopEveryMs < HopMs;
    return pilot.hopMs > 0 || regular ? Button::R1 : 0;
}

// Angle by which the lane turns on the way that the kart drives in `steps` thirtieths of a second.
i32 bendAhead(const Lane& lane, i32 node, i32 speed, i32 steps) {
    // The speed has 8 fraction bits per step: 12800 is 50 units, so 14 steps look 700 units ahead.
    // A kart that rolls backwards looks no distance ahead.
    const i32 way = std::max(speed, 0) / 256 * steps;
    i32 turned = 0, last = headingTo(lane.at(node).position, lane.at(node + 1).position);
    for (i32 i = 1, walked = 0; i < lane.count && walked < way; ++i) {
        const SVec3 &a = lane.at(node + i).position, &b = lane.at(node + i + 1).position;
        const i32 heading = headingTo(a, b);
        // Adding up the signed turns from one segment to the next also measures bends of more than
        // half a turn, which a comparison of the first and last heading couldn't. A left and a
        // right bend cancel each other out.
        turned += turnBetween(last, heading);
        last = heading;
        walked += Math_LengthFixed(b.x - a.x, 0, b.z - a.z);
    }
    return turned;
}

// Position of the stick that leads a sliding kart to the target. A sliding kart turns by itself; the stick only changes how fast.
i32 slideSteering(const Driver& kart, i32 turn, i32 distance) {
    constexpr i32 RatePerSine = 1304;  // 4096 / pi
    const KartStats& s = kart.stats;
    // turn in 1/30 s that leads to the target, as an angle x 256
    const i64 rate = i64(kart.speed) * Math_Sin(turn) / 4096 * RatePerSine / std::max(distance, 1);
    // What the stick has to add to the middle of the kart's own range of turning. The drift
    // direction mirrors slides to one side, so that positive means further into the slide for
    // both.
    const i32 missing = i32(rate) * kart.driftDirection - (s.driftTurnMin + s.driftTurnMax) / 2;
    const i32 into = std::clamp(missing * 128 / (missing > 0 ? s.driftSteer : s.driftCounterSteer), -127, 127);
    constexpr i32 DeadZone = 48, Live = 79;
    // Skips the stick's dead zone: an `into` of 1 gives 48, and 127 gives 48 + 79 = 127.
    const i32 stick = into ? (DeadZone + std::abs(into) * Live / 127) * (into > 0 ? -1 : 1) : 0;
    return stick * kart.driftDirection;
}

// Starts a slide if the lane bends far enough, and returns the hop button. The decision holds for
// 700 ms, in which the stick stays on the chosen side even if the bend ahead looks different by
// then.
u32 beginSlide(Pilot& pilot, const Lane& lane, const Driver& kart, i32& steer) {
    // WholeSlide, Soon: times in 1/30 s; LeastBend, LeastStart: how far the lane has to turn within them
    constexpr i32 WholeSlide = 39, Soon = 14, LeastBend = 330, LeastStart = 70;
    constexpr i32 HopTime = 700, JustEnough = 99;  // HopTime: in ms; JustEnough: position of the stick, out of 127
    if (!pilot.slideMs) {
        const i32 whole = bendAhead(lane, pilot.node, kart.speed, WholeSlide), soon = bendAhead(lane, pilot.node, kart.speed, Soon);
        // Of 4096 units for a full turn, 330 are about 29 degrees and 70 about 6. The bend must
        // also begin soon and in the same direction as the whole, or the kart would slide too
        // early or to the wrong side.
        if (std::abs(whole) < LeastBend || std::abs(soon) < LeastStart || (soon > 0) != (whole > 0)) return 0;
        pilot.slideMs = HopTime;
        pilot.slideSide = whole > 0 ? 1 : -1;
    }
    steer = -JustEnough * pilot.slideSide;
    return Button::R1;
}

u32 slides(Pilot& pilot, const Lane& lane, const Driver& kart, i32 turn, i32& steer) {
    constexpr i32 Soon = 14, GaugeUnit = 32, LeastRest = 40, MostInside = 110;
    if (kart.kartState != KartState::Drifting) return beginSlide(pilot, lane, kart, steer);
    const i32 sweet = kart.stats.slideSweetSpot * GaugeUnit, soon = bendAhead(lane, pilot.node, kart.speed, Soon);
    // The slide has done its work when hardly any bend is left in its direction, or when the
    // target lies clearly on the other side.
    const bool isOver = soon * kart.driftDirection < LeastRest || turn * kart.driftDirection < -MostInside;
    // Ends the time for beginning a slide, so that the next one needs a new decision by
    // beginSlide.
    pilot.slideMs = 0;
    // A slide that is over still goes on while its charge lies between 1 and the sweet spot,
    // because it can still give a boost.
    if (isOver && (kart.slideCharge <= 0 || kart.slideCharge > sweet)) return 0;
    const SVec3& target = lane.at(pilot.target).position;
    steer = slideSteering(kart, turn, Math_LengthFixed(target.x - (kart.position.x >> 8), 0, target.z - (kart.position.z >> 8)));
    // Boosts in the last third before the charge reaches 0: with a sweet spot of 960, from 319
    // down to 1.
    const bool boosts = kart.slideCharge > 0 && kart.slideCharge < sweet / 3;
    return Button::R1 | (boosts ? Button::L1 : 0);
}

u32 fires(const Driver& kart) {
    constexpr i32 Period = 40;
    const bool hasWeapon = kart.weaponKind != Weapon::None && kart.weaponKind != Weapon::Roulette;
    // Pressed in one frame out of 40, so that the button is let go between two shots.
    return hasWeapon && Globals().frameCounter % Period == 0 ? Button::Circle : 0;
}

u32 pedals(const Pilot& pilot, Autopilot mode, i32 speed, i32 turn, i32& steer) {
    constexpr i32 CornerSpeed = 6000, Sharp = 256;
    if (pilot.reverseMs > 0) {
        // Full lock to the side that the steering already points to; 0 goes right. `steer` is
        // changed for the caller, which therefore has to build the stick's position after this
        // call.
        steer = steer < 0 ? -127 : 127;
        return Button::Square | Button::Down;
    }
    const bool brakes = mode == Autopilot::Careful && std::abs(speed) > CornerSpeed && std::abs(turn) > Sharp;
    return brakes ? Button::Square : Button::Cross;
}

// Returns false if the level has no lane to follow. The order counts: findNode sets the node that
// the recovery and the aiming work from.
bool drive(i32 port, Driver& kart, DevPadOutput& out) {
    constexpr i32 ButtonSteer = 48;
    const DevRaceSettings& dev = DevEnv_RaceSettings();
    // Spreads the players over the three lanes; port 3 shares the lane of port 0. Lane 0 stands in
    // for an empty one.
    Lane lane = laneOf((port + dev.autopilotLane) % 3);
    if (!lane.count) lane = laneOf(0);
    if (!lane.count) return false;
    Pilot& pilot = s_pilots[port];
    if (dev.raceMs < pilot.lastMs) pilot = {};  // the race time has begun anew
    findNode(pilot, lane, kart);
    watchForStuckKart(pilot, kart, dev.raceMs);
    // The node and the timers above are kept up to date in this mode too; it merely presses
    // nothing.
    if (dev.autopilot == Autopilot::HandsOff) {
        out = Idle;
        return true;
    }
    if (dev.autopilot == Autopilot::Careful && pilot.recoveries >= 2 && kart.kartState != KartState::Revving) putBackOnLane(pilot, lane, kart);

    const SVec3 place = {i16(kart.position.x >> 8), i16(kart.position.y >> 8), i16(kart.position.z >> 8)};
    pilot.target = aim(pilot, lane, std::abs(kart.speed));
    pilot.heading = headingTo(place, lane.at(pilot.target).position);
    // A letter changes the heading but not `target`, so slides still go by the lane.
    if (const ArenaAim letter = ArenaPilot_AimAtLetter(kart); letter.found)
        pilot.heading = headingTo(place, {i16(letter.place.x), i16(letter.place.y), i16(letter.place.z)});
    const i32 turn = turnBetween(kart.headingYaw, pilot.heading);
    i32 steer = steeringFor(turn);
    u32 buttons = pedals(pilot, dev.autopilot, kart.speed, turn, steer) | hops(pilot, kart, dev);
    // Not while reversing, since slides() would overwrite the steering that pedals() has just set.
    if (dev.autopilot == Autopilot::Sliding && !pilot.reverseMs) buttons |= slides(pilot, lane, kart, turn, steer) | fires(kart);
    const bool usesStick = dev.autopilot == Autopilot::Sliding && (buttons & Button::R1);
    // Small corrections stay on the stick: a turn of 24 steers by 48 and presses no direction, a
    // turn of 27 steers by 49 and does. During a hop or slide of the sliding autopilot the stick
    // steers alone.
    if (!usesStick) buttons |= steer < -ButtonSteer ? Button::Left : steer > ButtonSteer ? Button::Right : 0;
    out = {u16(~buttons), u8(Straight + steer)};
    return true;
}

// VEK_DEV_ROUTE is a route through the hubs: "x,z,ms;x,z,ms". The kart waits at each point for `ms` milliseconds.

struct RoutePoint {
    int x, z, waitMs;
};
// Stops at the first point that doesn't have three numbers. "100,200,0;300,400,500" gives two
// points; without a further semicolon `at` becomes null and ends the loop.
std::vector<RoutePoint> readRoute() {
    std::vector<RoutePoint> route;
    const char* at = DevEnv_Value("VEK_DEV_ROUTE");
    for (RoutePoint point; at && std::sscanf(at, "%d,%d,%d", &point.x, &point.z, &point.waitMs) == 3;) {
        route.push_back(point);
        at = std::strchr(at, ';');
        at += at != nullptr;
    }
    return route;
}

bool driveRoute(DevPadOutput& out) {
    constexpr i32 Near = 330, Slow = 1800, Sharp = 300, Standing = 100, MenuPeriod = 15;
    static const std::vector<RoutePoint> route = readRoute();
    // Progress is kept for as long as the program runs, so the route goes on from the same point
    // when the kart comes back to a hub.
    static std::size_t next;
    static i32 waitedTicks;
    const GameState& game = Game();
    const Driver* const kart = game.drivers[0];
    if (next >= route.size() || game.overlayIndex != Overlay::Hub || !kart) return false;
    if (Globals().activeMenu) {  // confirms any menu that opens
        // Fifteen frames released, then fifteen pressed, so that each menu sees a new press.
        out = {u16(Globals().frameCounter / MenuPeriod % 2 ? ~Button::Cross : 0xFFFF), Straight};
        return true;
    }
    const RoutePoint& point = route[next];
    const SVec3 place = {i16(kart->position.x >> 8), 0, i16(kart->position.z >> 8)}, target = {i16(point.x), 0, i16(point.z)};
    const i32 distance = Math_LengthFixed(target.x - place.x, 0, target.z - place.z), turn = turnBetween(kart->headingYaw, headingTo(place, target));
    const bool arrived = distance < Near;
    // Waiting counts while the kart is near the point and almost still; if it moves off, the time
    // begins at 0 again.
    waitedTicks = arrived && kart->forwardSpeed <= Standing ? waitedTicks + game.frameTicks : 0;
    // A point with a wait of 0 is done as soon as the kart is near it, at full speed.
    if (arrived && i64(waitedTicks) * 1000 / TicksPerSecond >= point.waitMs) ++next;
    // At a point the kart brakes if it has to wait there. On the way it brakes above a speed of
    // 5000, for a sharp turn or when a waiting point is less than 1800 units away.
    const bool brakes = arrived ? point.waitMs > 0 : kart->speed > 5000 && (std::abs(turn) > Sharp || (point.waitMs && distance < Slow));
    const u32 buttons = brakes ? (kart->forwardSpeed > Standing ? Button::Square : 0) : Button::Cross;
    out = {u16(~buttons), u8(Straight + (brakes && arrived ? 0 : steeringFor(turn)))};
    return true;
}

void driveAt(const LVec3& target, const Driver& kart, DevPadOutput& out) {
    const i32 turn = turnBetween(kart.headingYaw, Math_Atan2(target.x - (kart.position.x >> 8), target.z - (kart.position.z >> 8)));
    out = {u16(~Button::Cross), u8(Straight + steeringFor(turn))};
}

bool driveInArena(i32 port, const Driver& kart, DevPadOutput& out) {
    constexpr i32 CornerSpeed = 1500, Sharp = 250, FirePeriod = 2, DetourTime = 3000, AroundBlock = 900;
    Pilot& pilot = s_pilots[port];
    const ArenaAim aim = ArenaPilot_Aim(kart, pilot.wanted);
    if (!aim.found) return false;
    pilot.wanted = aim.place;
    // Taken before the call below, which may start reversing; the difference shows the frame in
    // which the kart got stuck.
    const bool wasFree = !pilot.reverseMs;
    watchForStuckKart(pilot, kart, DevEnv_RaceSettings().raceMs);
    i32 turn = turnBetween(kart.headingYaw, Math_Atan2(aim.place.x - (kart.position.x >> 8), aim.place.z - (kart.position.z >> 8)));
    if (wasFree && pilot.reverseMs && std::abs(turn) < Sharp) {  // the kart got stuck on the straight way to its target, so it tries a way round the obstacle
        pilot.detourMs = DetourTime;
        pilot.detourSide = -pilot.detourSide;
    }
    if (pilot.detourMs) {
        // Steers about 79 degrees beside the target, to a side that changes with each new detour.
        // turnBetween brings the sum back into the range of a signed angle.
        turn = turnBetween(0, turn + pilot.detourSide * AroundBlock);
        // The way round may bring little progress at first, so it doesn't count as being stuck.
        pilot.stuckMs = 0;
    }
    i32 steer = steeringFor(turn);
    u32 buttons = pedals(pilot, DevEnv_RaceSettings().autopilot, kart.speed, turn, steer);
    if (std::abs(turn) > Sharp && kart.speed > CornerSpeed) buttons = 0;  // a kart that accelerates could circle round its target for ever
    // Pressed in every other frame, so that the button is let go between shots.
    if (aim.fires && Globals().frameCounter % FirePeriod) buttons |= Button::Circle;
    out = {u16(~buttons), u8(Straight + steer)};
    return true;
}

bool driveByItself(i32 port, Driver& kart, DevPadOutput& out) {
    return Game().gameMode & (GameMode::Battle | GameMode::Crystal) ? driveInArena(port, kart, out) : drive(port, kart, out);
}

bool playAtRandom(i32 port, DevPadOutput& out) {
    RandomWish wish;
    if (!RandomPlayer_Wish(port, wish)) return false;
    out = {0xFFFF, wish.steering};
    Driver* const kart = Game().drivers[port];
    if (wish.kind == RandomWish::GoTo && kart) driveAt(wish.goal, *kart, out);
    if (wish.kind == RandomWish::Drive && DevPad_RacingDriver(port)) driveByItself(port, *kart, out);
    // The wish's own buttons are pressed in addition to those of the driving above; a pressed
    // button is a cleared bit.
    out.buttons &= u16(~wish.buttons);
    return true;
}

struct ScriptedPad {
    const char* text = nullptr;
    PadScript script{""};
};
constexpr i32 Pads = 4;
ScriptedPad& scriptedPad(i32 port) {
    static constexpr const char* Switches[Pads] = {"VEK_DEV_PAD", "VEK_DEV_PAD2", "VEK_DEV_PAD3", "VEK_DEV_PAD4"};
    static ScriptedPad pads[Pads];
    ScriptedPad& pad = pads[port & 3];
    // tests may set another script while the program runs
    if (const char* text = DevEnv_Value(Switches[port & 3]); text != pad.text) pad = {text, PadScript(text ? text : "")};
    return pad;
}

// A menu may wait for background work, which needs time and not frames.
void giveTime(int framesWaited) {
    constexpr int Soon = 200;
    constexpr std::chrono::milliseconds Pause{5};
    if (Globals().activeMenu && framesWaited > Soon) std::this_thread::sleep_for(Pause);
}

u32 scripted(i32 port) {
    // Patience: the program ends if a script's next screen doesn't come within so many frames
    constexpr int DriveMs = 100, Patience = 12000;
    static const char* const way = DevEnv_Value("VEK_DEV_DRIVE");
    static const bool endsProgram = DevEnv_Number("VEK_DEV_EXIT_AFTER_PAD", 0);
    PadScript& script = scriptedPad(port).script;
    const int frame = Dev_Switches().frameCounter;
    // The jobs are asked about only while the script waits for a screen.
    const bool isQuiet = !script.awaited().empty() && Jobs_AreQuiet();
    u32 held = u32(script.held(frame, DevScreen_Name(), isQuiet));
    giveTime(script.framesWaited(frame));
    // Ends the program when a screen stays away for too long, or, if wanted, when the first pad's
    // script is over.
    if (script.framesWaited(frame) > Patience || (endsProgram && port == 0 && script.isOver(frame))) Dev_EndProgram();
    // The driving script runs on race time, and begins once the countdown is over. Its buttons are
    // added to those of the pad's script.
    if (way && port == 0 && DevPad_RacingDriver(0) && Game().startCountdown <= 0) held |= u32(DevPad_ParseScript(way, DevEnv_RaceSettings().raceMs, DriveMs));
    return held;
}
bool hasScript(i32 port) { return scriptedPad(port).text || (port == 0 && DevEnv_Value("VEK_DEV_DRIVE")); }

// Confirms the results with a pulsing Cross, from the first pad and only in the adventure. The
// other players get a pad at rest, and ports without a player get none.
bool showResults(i32 port, DevPadOutput& out) {
    constexpr i32 Period = 15;
    const DevRaceSettings& dev = DevEnv_RaceSettings();
    if (port >= dev.players) return false;
    const bool presses = port == 0 && dev.adventure && (Globals().frameCounter / Period) % 2;
    out = {u16(presses ? ~Button::Cross : 0xFFFF), Straight};
    return true;
}
}  // namespace

Driver* DevPad_RacingDriver(i32 player) {
    const GameState& game = Game();
    // The player's number is checked first, because it is used as an index below.
    if (player < 0 || player >= game.playerCount || game.levelId == Level::MainMenu || (game.gameMode & (GameMode::AnyPause | GameMode::LoadPending)))
        return nullptr;
    return game.overlayIndex == Overlay::Race ? game.drivers[player].get() : nullptr;
}

bool DevPad_SawAllScreens() {
    // Goes on after the first missing screen, so that the log names the one of each pad.
    bool all = true;
    for (i32 port = 0; port < Pads; ++port) {
        const std::string missing(scriptedPad(port).script.awaited());
        if (missing.empty()) continue;
        // The awaited name equals the current one, so the script wanted that screen to appear once
        // more.
        if (missing == DevScreen_Name())
            NativeLog_Print("[VEK Dev] pad %d waited for the screen '%s' to come anew, but it only stayed: name it once, and count on from there\n", port + 1,
                            missing.c_str());
        else
            NativeLog_Print("[VEK Dev] pad %d waited for the screen '%s', which did not come; this is '%s'\n", port + 1, missing.c_str(), DevScreen_Name());
        all = false;
    }
    return all;
}

DevPilotView DevPad_Pilot(i32 port) { return {s_pilots[port].node, s_pilots[port].target, s_pilots[port].heading}; }

// The order of the sources is their priority: random player, RamTest target, script, route,
// character selection, results, autopilot. A source that declines lets the next one try, except
// that a random player or an autopilot that is switched off ends the search by itself.
bool DevPad_Override(i32 port, DevPadOutput& out) {
    if (RandomPlayer_IsOn()) return playAtRandom(port, out);
    if (const LVec3* const target = port == 0 ? RamTest_Target() : nullptr; target && DevPad_RacingDriver(0)) {
        driveAt(*target, *DevPad_RacingDriver(0), out);
        return true;
    }
    if (hasScript(port)) {
        const u32 held = scripted(port);
        const bool isDriven = DevEnv_RaceSettings().autopilot != Autopilot::Off || DevEnv_Value("VEK_DEV_ROUTE");
        // A script that holds nothing at the moment leaves the pad to an autopilot or a route if
        // one is set; otherwise it reports a pad at rest. scripted() has to run in both cases,
        // since it also watches the script's patience and its end.
        if (held || !isDriven) {
            out = {u16(~held), Straight};
            return true;
        }
    }
    if (port == 0 && driveRoute(out)) return true;
    // a player who has to choose a character needs a connected pad
    if (DevEnv_CharacterSelect() && port < DevEnv_Players() && Game().levelId == Level::MainMenu) {
        out = Idle;
        return true;
    }
    if (DevEnv_RaceSettings().autopilot == Autopilot::Off) return false;
    // Has to come before the autopilot, which would otherwise drive on after the finish instead of
    // confirming the results.
    if (Game().gameMode & GameMode::RaceOver) return showResults(port, out);
    Driver* const kart = DevPad_RacingDriver(port);
    return kart && driveByItself(port, *kart, out);
}
