/*
 * Measures how much of the lap a kart has left and judges whether a change of that distance is
 * real progress. Kart_UpdateTrackDistance finds the kart's checkpoint, projects its position on
 * the line to the next one, stores the distance in the driver and updates the wrong-way flag. It
 * then passes the result to Kart_SetDistance, which keeps a record per driver in Race_Progress for
 * computer karts in a boss race. There each report is added to the total, taken as a new base
 * without counting, held back as doubtful, or dropped.
 */
#include "game/world/kart/kart_progress.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/race/checkpoints.h"
#include "game/world/weapons/drop_list.h"
#include "game/world/weapons/weapon_objects.h"
#include <cstdlib>

namespace {
using namespace ids;

// Marks "no checkpoint" in a level block and "no way on" in the links of a checkpoint.
constexpr u8 NoPoint = 255;
constexpr i32 One = 4096;
constexpr i32 FarFromPoint = 4096;  // world units in x or z; no distance is measured for a kart farther from its checkpoint

using Track = std::span<const Checkpoint>;

// A lane's checkpoint takes precedence over that of the ground, and without either the last one
// stays. CheckpointChanged is cleared on each call, so it is set just for the call in which the
// number changes. The returned number can still lie outside the track if lastCheckpoint does, so
// the caller checks it.
u32 currentPoint(Driver& d, const Track& track) {
    const LevelBlock* const ground = d.quadUnder;
    u8 point = ground && ground->checkpoint != NoPoint ? ground->checkpoint : d.lastCheckpoint;
    if (d.navFrame) point = d.quadZone;  // a kart on a lane has its checkpoint in quadZone
    d.kartFlags &= ~KartFlag::CheckpointChanged;
    if (point >= track.size() || point == d.lastCheckpoint) return d.lastCheckpoint;
    d.lastCheckpoint = point;
    d.checkpoint = track[point].next;
    d.kartFlags |= KartFlag::CheckpointChanged;
    return point;
}

// Neither a kart that bounces back nor one that spins is on a wrong way.
void noteWrongWay(Driver& d, const SVec3& direction) {
    const SinCos ahead = Math_SinCos(d.headingYaw);
    const i64 along = i64(d.velocity.x) * direction.x + i64(d.velocity.z) * direction.z;
    const bool looksBack = ahead.sine * direction.x + ahead.cosine * direction.z < 0;
    // `along` carries the 4096 scale of the direction. At speed 8000 the kart must move back along
    // the track at more than 4000, so sliding sideways doesn't count.
    const bool wrong = looksBack && d.speed > KartSlow && along / One < -d.speed / 2;
    d.kartFlags = wrong ? d.kartFlags | KartFlag::WrongWay : d.kartFlags & ~KartFlag::WrongWay;
}

// `change` is the old distance left minus the new one, so it is positive when the kart gets nearer
// to the finish. `direction` is a reference to the caller's vector and is valid during that call
// only.
struct Report {
    i32 distance, checkpoint, change;
    const SVec3& direction;
};

// Makes the report the base for the next comparison. The total is left alone; add() changes it
// beforehand.
void sync(DriverProgress& r, const Report& report) {
    r.distance = report.distance;
    r.pendingCheckpoint = -1;
    r.checkpoint = report.checkpoint;
    r.direction[0] = report.direction.x, r.direction[1] = report.direction.y, r.direction[2] = report.direction.z;
    r.valid = r.accepted = 1;
}
// Keeps the old distance as the base, so the next report is compared with the last accepted one.
void drop(DriverProgress& r) {
    r.pendingCheckpoint = -1;
    r.accepted = 0;
}
void confirm(DriverProgress& r, const Report& report) {  // a doubtful position counts if the position before was doubtful, too, and at the same checkpoint
    // Even the second doubtful report merely moves the base: its change never enters the total.
    if (r.pendingCheckpoint == report.checkpoint) return sync(r, report);
    r.pendingCheckpoint = report.checkpoint;
    r.accepted = 0;
}

void add(const Driver& driver, DriverProgress& r, const Report& report, i32 lapLength) {
    r.total += report.change;
    sync(r, report);
    if (report.change > 0) SlotPool_ReleaseLeftBehind(driver, r.total, lapLength);
}

// At a change of checkpoint the distance can leap by more than the kart moved, because it is then
// measured along another line. Such a leap must stay below a quarter of a lap and join checkpoints
// at most 4 steps apart.
bool isRealPass(const DriverProgress& r, const Report& report, i64 side, i32 lapLength) {
    const i32 change = report.change, size = std::abs(change);
    const bool fits = (change > 0 && side < 0) || (change < 0 && side > 0);
    if (report.checkpoint == r.checkpoint || size >= lapLength >> 2 || !fits) return false;
    constexpr i32 Steps = 4;
    // Links lead forwards, so for a backward change the search starts at the new checkpoint.
    return change > 0 ? Checkpoint_IsReachable(r.checkpoint, report.checkpoint, Steps) : Checkpoint_IsReachable(report.checkpoint, r.checkpoint, Steps);
}

// The comparison demands BossRace and at the same time that the race is neither over nor paused.
// The test of driverId protects the index into the progress records.
bool isCounting(const Driver& d) {
    constexpr u32 Mask = GameMode::BossRace | GameMode::RaceOver | GameMode::AnyPause;
    return (Game().gameMode & Mask) == GameMode::BossRace && (d.kartFlags & KartFlag::ComputerDriven) && d.driverId < std::size(Race_Progress().driver);
}
}  // namespace

// Follows both links recursively. The track is a ring, so `steps` is what ends the search; with 0
// steps, `from` reaches only itself.
bool Checkpoint_IsReachable(i32 from, i32 to, i32 steps) {
    const Track track = Track_Checkpoints(Game().level);
    if (u32(from) >= track.size() || steps < 0) return false;
    if (from == to) return true;
    const Checkpoint& point = track[from];
    return (point.next != NoPoint && Checkpoint_IsReachable(point.next, to, steps - 1)) ||
           (point.otherNext != NoPoint && point.otherNext != point.next && Checkpoint_IsReachable(point.otherNext, to, steps - 1));
}

void Kart_SetDistance(Driver& driver, i32 distance, i32 lapLength, i32 checkpoint, const SVec3* direction) {
    if (!isCounting(driver)) return;
    DriverProgress& r = Race_Progress().driver[driver.driverId];
    const bool none = !direction || (!direction->x && !direction->y && !direction->z);
    // An unusable report makes the record invalid but keeps its total. The next usable one then
    // sets a new base, so the way in between isn't counted.
    if (none || lapLength < 1 || driver.kartState == KartState::MaskGrabbed) {
        r.valid = r.accepted = 0;
        return;
    }
    if (distance < 0) distance += lapLength;
    const i32 place[3] = {driver.position.x >> 8, driver.position.y >> 8, driver.position.z >> 8};
    const i32 way[3] = {place[0] - r.position[0], place[1] - r.position[1], place[2] - r.position[2]};
    const i32 moved = std::abs(way[0]) + std::abs(way[1]) + std::abs(way[2]);
    const i16 ways[3] = {direction->x, direction->y, direction->z};
    i64 side = 0;
    for (int i = 0; i < 3; ++i) side += i64(r.direction[i] + ways[i]) * way[i];
    // The position is stored even if the report is dropped later. `moved` thus covers one report,
    // while `change` can cover several since the last accepted distance.
    std::copy(std::begin(place), std::end(place), r.position);

    i32 change = r.distance - distance;
    // Takes the shorter way round the lap. With a lap of 10000, going from 100 left to 9900 left
    // gives -9800, which becomes 200 forwards over the line.
    if (change > lapLength >> 1)
        change -= lapLength;
    else if (change < -(lapLength / 2))
        change += lapLength;
    const Report report{distance, checkpoint, change, *direction};
    constexpr i32 Jumped = 1024, Slack = 64;
    const i64 twice = 2 * std::abs(i64(change));
    // A first report, or a leap of more than 1024 world units, sets the base without counting.
    if (!r.valid || moved > Jumped) return sync(r, report);
    if (moved == 0) return change ? drop(r) : sync(r, report);
    // Half a lap could be either direction, so it needs confirmation. As `change` is at most 1024
    // + 64 here, that happens just on laps of up to 2176 units.
    if (std::abs(change) <= moved + Slack) return twice < lapLength ? add(driver, r, report, lapLength) : confirm(r, report);
    if (change > 0 && side > 0) return drop(r);
    if (isRealPass(r, report, side, lapLength)) return add(driver, r, report, lapLength);
    change < 0 && side < 0 ? drop(r) : confirm(r, report);
}

void Kart_UpdateTrackDistance(Driver* driver) {
    Driver& d = *driver;
    const Track track = Track_Checkpoints(Game().level);
    const u32 number = track.empty() ? 0 : currentPoint(d, track);
    const i32 lapLength = Track_LapLength(Game().level);
    // Also protects the division by lapLength below. On this exit and the next, distanceToFinish
    // and the wrong-way flag keep their old values.
    if (lapLength < 1 || number >= track.size() || track[number].next >= track.size()) return Kart_SetDistance(d, 0, 0, -1, nullptr);
    const Checkpoint &from = track[number], &to = track[from.next];
    const LVec3 offset{(d.position.x >> 8) - from.position.x, (d.position.y >> 8) - from.position.y, (d.position.z >> 8) - from.position.z};
    if (std::abs(offset.x) > FarFromPoint || std::abs(offset.z) > FarFromPoint) return Kart_SetDistance(d, 0, 0, -1, nullptr);

    SVec3 direction{};
    Math_SetNormal(direction, to.position.x - from.position.x, to.position.y - from.position.y, to.position.z - from.position.z);
    const i32 along = i32((i64(offset.x) * direction.x + i64(offset.y) * direction.y + i64(offset.z) * direction.z) / One);
    // Just past the line the result is negative: 200 - 300 gives -100, which becomes 9900 on a lap
    // of 10000.
    const i32 left = (from.distance * CheckpointUnit - along) % lapLength;
    d.distanceToFinish = left < 0 ? left + lapLength : left;
    noteWrongWay(d, direction);
    Kart_SetDistance(d, d.distanceToFinish, lapLength, i32(number), &direction);
}

void Kart_FinalizeRaceStats(Driver* driver) {
    Driver& d = *driver;
    // forgetRace in kart_spawn.cpp rewrites kartFlags and so clears StatsFinal, which lets the
    // next race record its time.
    if (d.kartFlags & KartFlag::StatsFinal) return;
    d.kartFlags |= KartFlag::StatsFinal;
    d.raceTime = Game().raceClock;
}
