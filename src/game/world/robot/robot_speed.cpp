// The speed of computer karts, which keep a gap to the kart that they chase.
#include "core/dev_switches.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/table.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/traps.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/surface.h"
#include "game/engine/whole_frame.h"
#include "game/world/kart/kart_speed.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/race_laps.h"
#include "game/world/robot/robot.h"
#include "game/world/robot/robot_step.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
// `engine` bounds the wanted speed on the ground and the total speed in the air, `slowest` and
// `fastest` bound the chase speed, and `cap` is the last limit on pathSpeed. `boost` is added to
// turboSpeed under BoostSpeed.
struct Limits {  // Plain: for races in which `Game_IsPlainRaceMode` returns true
    i32 engine, cap, slowest, fastest, boost;
};
// Plain is 6/5 of Other in every field, the same factor that bandAcceleration applies to the pull,
// so a change to one has to be carried over to the others.
constexpr Limits Plain = {32256, 30720, 8640, 28800, 12000}, Other = {26880, 25600, 7200, 24000, 10000};
constexpr i32 LeaderSpeed = 12800;  // speed if there is no kart to chase

bool isBossRace() { return Game().gameMode & GameMode::BossRace; }
bool isFixedOrder() { return !isBossRace() && Race_IsCup(Game()); }
bool isBoss(const Driver& d) { return isBossRace() && Globals().characterIds[d.driverId & 7] == num(CharacterId::Zyrox); }

// An empty seat counts as 8, behind all ranks from 0 to 7, so it doesn't shift the place in
// chaseRank.
i32 rankOf(i32 seat) { return Game().drivers[seat] ? Game().drivers[seat]->rank : 8; }

// Takes one off for each of seats 0 and 1 whose grid value is below 2: with 0 and 1 in those
// seats, a value of 5 becomes 3.
i32 orderRank(const Driver& d) {
    const u8* const order = Game().race.gridSlots;
    return order[d.driverId & 7] - (order[0] < 2) - (order[1] < 2);
}

// Place among the computer karts, from 0. In a cup the order on the grid counts.
i32 chaseRank(const Driver& d) {
    i32 rank = isFixedOrder() ? orderRank(d) : d.rank;
    if (!isFixedOrder()) {
        if (rankOf(0) < rank) --rank;
        // Compares with <= because rank may already be one lower: rank 3 with players at 1 and 2
        // becomes 2, then 2 <= 2 makes it 1.
        if (Game().playerCount >= 2 && rankOf(1) <= rank) --rank;
    }
    return std::clamp(rank, 0, 7);
}

i32 progressOf(const Driver& d) { return i32(Race_Progress(d, Track_LapLength(Game().level))); }

// The first lap is tested first, so a race of one lap uses firstLapGap and not lastLapGap.
i32 baseGap(const ChaseTable& table, const Driver& chased) {
    if (chased.lapIndex == 0) return table.firstLapGap;
    return chased.lapIndex + 1 == Game().lapCount ? table.lastLapGap : table.lapGap;
}

// Compares the kart's progress with the chased kart's, less the gap wanted for its place. A kart
// behind that point is pulled forward by catchUp; one that has reached it gets slowDown.
i32 bandAcceleration(RobotStep& s, const Driver& chased, bool plain) {
    constexpr i32 Slack = 128, FullGap = 2560;
    const auto& tables = Game().race.chaseTables;
    const ChaseTable& table = *tables[0];
    const i32 rank = chaseRank(s.d);
    i32 gap = progressOf(chased) - (table.gap[rank] + baseGap(table, chased)) - progressOf(s.d);
    s.behind = gap > 0;
    i32 pull = table.slowDown;
    if (s.behind) {
        const ChaseTable& own = rank == 0 && isFixedOrder() ? *tables[1] : table;
        pull = own.catchUp + (s.d.lapIndex >= Game().lapCount - 1 ? own.lastLapCatchUp : 0);
    }
    gap = std::abs(gap);
    if (pull >= 0) {
        // A positive pull grows with the gap and is full at 2432 or sooner. Pull 1000 at gap 1152
        // gives 1000 * 1280 / 2560 = 500; place 0 adds 7 times 8 percent, making 780, and place 7
        // adds nothing. A negative pull skips this and acts in full.
        const i64 damped = (i64(gap) + Slack) * 4096 / FullGap * pull >> 12;
        pull = i32(std::min<i64>(pull, damped + damped * 8 / 100 * (7 - rank)));
    }
    return plain ? pull * 6 / 5 : pull;
}

// Relies on the karts that Robot_UpdateListeners picked. The pull is added to the chased kart's
// cruising speed, so computer karts speed up and slow down with it.
i32 bandSpeed(RobotStep& s, const Limits& limits) {
    const Driver* const chased = Game().gameMode & GameMode::Relic ? Game().race.chaseRobot : Game().race.chaseHuman;
    if (!chased || !Game().race.chaseTables[0]) return LeaderSpeed;
    if (chased == &s.d) return Kart_CruisingSpeed(s.d);  // this kart is the one that the others chase
    const i32 pull = bandAcceleration(s, *chased, &limits == &Plain);
    return std::clamp(std::min(Kart_CruisingSpeed(*chased), limits.engine) + pull, limits.slowest, limits.fastest);
}

// The order matters: boosts come first, then the cut to 3/4 also reduces the boost, and the
// penalties are subtracted in full. The result can fall below 0; driveOnGround clamps it.
i32 withEffects(Driver& d, i32 target, const Limits& limits) {
    if (d.reserves > 0)
        target = d.robotFlags & RobotFlag::BoostSpeed ? d.turboSpeed + limits.boost : target + d.turboSpeed;
    else
        d.robotFlags &= ~RobotFlag::BoostSpeed;
    if (d.clockTicks || d.effectTimerA) target = target * 3 / 4;
    if (d.robotFlags & RobotFlag::HitReaction) {
        d.driftTime = 0;
        target -= isBoss(d) ? d.stats.speedPenalty / 4 : d.stats.speedPenalty;
    } else if (d.carriedObject || d.cloudThread) {
        target -= d.stats.speedPenalty / 2;
    }
    return target;
}

i32 enginePush(const Driver& d, const SurfaceRecord& ground) {
    return ground.acceleration * (d.reserves > 0 ? d.stats.turboAcceleration : d.stats.acceleration) >> 8;
}

// Drag comes off first. On SlowDown ground the speed is halved, but not below `wanted`: after
// drag, 10000 with 4000 wanted goes to 5000, then 4000. Elsewhere only drag lowers a speed that is
// too high.
void approach(Driver& d, i32 wanted, const SurfaceRecord& ground) {
    d.pathSpeed = std::max(d.pathSpeed - (d.stats.drag * ground.drag >> 8), 0);
    if ((ground.flags & TerrainFlag::SlowDown) && (wanted < 0 || d.pathSpeed >= wanted))
        d.pathSpeed = std::max(d.pathSpeed / 2, wanted);
    else if (d.pathSpeed < wanted)
        d.pathSpeed += enginePush(d, ground);
}

// Bends for which computer karts brake. frame: where braking begins, by lane.
struct BrakingMarks {
    i32 level;
    i16 frame[3];
};
constexpr BrakingMarks Braking[] = {{7, {460, 445, 436}}, {12, {350, 337, 342}}, {5, {240, 233, 236}}};
constexpr i32 BrakingFrames = 11, BendSpeed = 9000;

bool isBeforeBend(const Driver& d, const NavFrame* frame) {
    const NavFrame* const first = Lane_At(d.navPath).first;
    const auto marks = std::find_if(std::begin(Braking), std::end(Braking), [](const BrakingMarks& m) { return m.level == CustomTrack_LevelIdOrCustom(); });
    // returnFrame isn't part of the lane's array, so its distance from the first frame would mean
    // nothing.
    if (marks == std::end(Braking) || frame == &d.returnFrame) return false;
    // With a mark of 460, frames 460 to 470 count as before the bend.
    const i32 into = i32(frame - first) - Table_At(marks->frame, d.navPath);
    return into >= 0 && into < BrakingFrames;
}

void driveSlopes(RobotStep& s, i32 wanted) {
    constexpr u8 Downhill = 128;
    Driver& d = s.d;
    if (isBeforeBend(d, s.from)) {
        if (d.pathSpeed > BendSpeed) {
            d.driftTime = 0;
            d.pathSpeed -= d.stats.acceleration + 100;
        } else if (s.from->slope <= Downhill) {
            return;
        }
    }
    if (s.from->slope <= Downhill) return;
    d.slopeCap = wanted + d.stats.slopeAllowance;
    // Slopes above 128 have a negative sine, so the subtraction speeds the kart up: 240 is angle
    // 3840, or -22.5 degrees, and adds about 0.38 of gravity. The cap is tested before the step,
    // so one step can pass it.
    if (d.pathSpeed < d.slopeCap) d.pathSpeed -= Math_Sin(Nav_Angle(s.from->slope)) * d.stats.gravity >> 12;
}

void driveOnGround(RobotStep& s, const Limits& limits) {
    Driver& d = s.d;
    d.kartFlags &= ~KartFlag::Airborne;
    const SurfaceRecord& ground = d.terrain ? *d.terrain : Surface_For(0);
    // Worked out in every update, also when the speed stays as it is, because bandSpeed sets
    // s.behind and withEffects clears flags.
    const i32 target = withEffects(d, bandSpeed(s, limits), limits);
    const i32 wanted = std::clamp(target, 0, limits.engine) * ground.speed >> 8;
    if (!isWholeFrame()) return;  // engine, brakes and slopes work in steps of 1/30 s
    approach(d, wanted, ground);
    driveSlopes(s, wanted);
}

// Shortens both parts by the same factor, which keeps the direction of flight: 32256 forward and
// 24192 up have a length of 40320, so a limit of 26880 leaves 21504 and 16128.
void limitFlight(Driver& d, i32 most) {
    const u32 squared = u32(d.pathSpeed * d.pathSpeed) + u32(d.vertSpeed * d.vertSpeed);
    if (squared <= u32(most) * u32(most)) return;
    const i32 speed = i32(Math_SquareRoot(squared));
    d.pathSpeed = i32(i64(d.pathSpeed) * most / speed);
    d.vertSpeed = i32(i64(d.vertSpeed) * most / speed);
}
static_assert(Plain.engine * Plain.engine == 0x3E040000 && Other.engine * Other.engine == 0x2B110000);
}  // namespace

void Robot_ChooseSpeed(RobotStep& s) {
    Driver& d = s.d;
    const Limits& limits = Game_IsPlainRaceMode() ? Plain : Other;
    if (d.kartFlags & KartFlag::OnGround)
        driveOnGround(s, limits);
    else
        s.behind = true, limitFlight(d, limits.engine);
    // Values above 100 are cut, so this setting can slow computer karts down but not lift them
    // over the cap.
    const i32 percent = std::min(Dev_BotSpeed(), 100);
    d.pathSpeed = std::min(d.pathSpeed, limits.cap * percent / 100);
    // pathSpeed is the distance for 32 ticks: 9600 with 16 ticks advances 4800. The surge below
    // lengthens the distance but leaves pathSpeed alone, so the published speed doesn't show it.
    s.advance = std::max(d.pathSpeed, 0) * s.ticks / 32;
    if (ApTrap_Runs(Trap::RivalSurge)) s.advance += s.advance / 2;
    d.navProgress += s.advance;
}

void Robot_UpdateListeners() {
    if (Globals().soundEnabled) EngineSound_UpdateNearest();
    ++Game().race.frameCount;
    Driver *human = nullptr, *robot = nullptr;
    for (int place = 7; place >= 0; --place) {  // from the last place to the first, so that the best-placed kart of each kind remains
        Driver* const driver = Game().driversByRank[place] ? Game().driversByRank[place] : Game().drivers[place];
        if (!driver) continue;
        (driver->kartFlags & KartFlag::ComputerDriven ? robot : human) = driver;
    }
    // Without a human driver the best-placed computer kart is chased. Both pointers are null if
    // there are no drivers, and bandSpeed then falls back to LeaderSpeed.
    Game().race.chaseHuman = human ? human : robot;
    Game().race.chaseRobot = robot;
}
