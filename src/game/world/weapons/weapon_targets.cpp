/*
 * Answers two opposite questions: which kart a weapon aims at, and which weapon is after a kart.
 * The pickers filter the drivers by shared rules and take the nearest one left; shots and warp
 * balls fall back to the race order when that finds nobody. For the other direction, the threads
 * in the Tracking bucket are searched for the driver they target. Weapon_WatchChasers stores the
 * result in the driver, where Weapon_ForgetChaser clears it when a weapon lets go.
 */
#include "game/world/weapons/weapon_targets.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/asks/race_field.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/view_point.h"
#include "game/engine/whole_frame.h"
#include "game/world/race/battle_score.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_end.h"
#include "game/world/race/race_laps.h"
#include "game/world/weapons/weapon_objects.h"

#include <climits>

using namespace ids;

namespace {
bool isTarget(const Driver& shooter, const Driver* d) {
    // The null tests come first because the later ones read through the pointer. Callers rely on
    // kartInstance being set for a driver that passes.
    return d && d != &shooter && d->kartInstance && d->kartState != KartState::MaskGrabbed && !d->invisibleTicks && !Battle_AreTeamMates(shooter, *d);
}
i64 flatDistance(const Driver& a, const Driver& b) {
    // Height is ignored. The result is a square, which is enough to compare distances without a
    // root.
    const i64 x = (a.position.x - b.position.x) / 256, z = (a.position.z - b.position.z) / 256;
    return x * x + z * z;
}
template <class Allowed> Driver* nearest(const Driver& shooter, Allowed&& allowed) {
    Driver* best = nullptr;
    i64 least = INT64_MAX;
    for (Driver* const driver : Game().drivers) {
        if (!isTarget(shooter, driver) || !allowed(*driver)) continue;
        // On a tie the driver in the earlier slot stays.
        if (const i64 distance = flatDistance(shooter, *driver); distance < least) least = distance, best = driver;
    }
    return best;
}

bool isPlayer(const Driver& d) { return d.kartInstance && d.kartInstance->thread && d.kartInstance->thread->modelIndex == Model::PlayerKart; }

struct Frame {
    i32 x, y, width, height;
};
// Where `d` would be in a picture of the road ahead of the shooter. For shooters without a view of their own, such as computer karts.
Frame seenAhead(const Driver& shooter, const Driver& d) {
    const CameraView& first = Game().viewRecords[0];
    const SinCos way = Math_SinCos(shooter.headingYaw);
    const i64 x = (d.position.x - shooter.position.x) / 256, y = (d.position.y - shooter.position.y) / 256, z = (d.position.z - shooter.position.z) / 256;
    // Turns the offset into the shooter's own axes; sine and cosine count 4096 as 1. At heading 0,
    // depth is simply z and side is x.
    const i64 depth = (x * way.sine + z * way.cosine) / 4096, side = (x * way.cosine - z * way.sine) / 4096;
    // Behind or level with the shooter. An x of -1 fails the margin test in Missile_PickTarget,
    // and the division by depth below never sees zero.
    if (depth <= 0) return {-1, -1, first.width, first.height};
    const i64 distance = first.projectionDistanceCopy;
    // Perspective: a kart 100 to the side at depth 400, with a projection distance of 320, lands
    // 80 pixels from the centre. Height is subtracted because y grows downwards in the picture.
    return {i32(first.width / 2 + side * distance / depth), i32(first.height / 2 - y * distance / depth), first.width, first.height};
}
Frame seenInView(const Driver& shooter, const Driver& d) {
    const CameraView& view = Game().viewRecords[shooter.driverId];
    const ViewPoint at = View_LoadAndProject(view, d.kartInstance->matrix.t);
    return {at.valid ? at.x() : -1, at.y(), view.width, view.height};
}
}  // namespace

Driver* Missile_PickTarget(const Driver& shooter) {
    constexpr i32 SideMargin = 30, TopMargin = 20;
    // Both tests are needed: driverId is used as the index of the view, and only the first
    // playerCount views belong to players.
    const bool hasView = isPlayer(shooter) && shooter.driverId < Game().playerCount;
    return nearest(shooter, [&](const Driver& d) {
        const Frame at = hasView ? seenInView(shooter, d) : seenAhead(shooter, d);
        // Karts near the edge don't count: in a view 512 wide, x must be 31 to 481.
        return at.x > SideMargin && at.x < at.width - SideMargin && at.y > TopMargin && at.y < at.height - TopMargin;
    });
}

Driver* Shot_PickTarget(const Driver& shooter) {
    GameState& game = Game();
    if (Driver* const seen = Missile_PickTarget(shooter)) return seen;
    if (game.gameMode & GameMode::Battle) return nearest(shooter, [](const Driver&) { return true; });
    // The leader has nobody ahead, and rank - 1 must be a valid index. The kart directly ahead may
    // still be no valid target, and then the last line decides.
    if (!isPlayer(shooter) && shooter.rank > 0 && shooter.rank < 8)
        if (Driver* const ahead = game.driversByRank[shooter.rank - 1]; isTarget(shooter, ahead)) return ahead;
    return ApRace_BossTargetPlayer(&shooter);
}

Driver* Weapon_FindTarget(const WarpBall& ball, const Driver* shooter) {
    const Checkpoint* const from = ball.fromPoint;
    const i32 lapLength = Track_LapLength(Game().level);
    const auto isOut = [](const Driver& d) { return (d.kartFlags & KartFlag::Finished) || d.kartState == KartState::MaskGrabbed; };
    Driver* best = nullptr;
    if ((ball.flags & BallFlag::Homes) && from && lapLength > 0) {
        // Starts at a whole lap, which every remainder below is under.
        i32 nearest = lapLength;
        for (Driver* const driver : Game().drivers) {
            if (!driver || driver == shooter || isOut(*driver) || (ball.hitSet >> driver->driverId & 1)) continue;
            // Both distances run down to the finish, so the difference is how far the kart is
            // ahead, and the remainder carries it over the line. With a lap of 10000, a ball at
            // 2000 and a kart at 9000 give 3000. A result of 0 is skipped, as the kart is level
            // with the ball.
            const i32 ahead = (from->distance * CheckpointUnit - driver->distanceToFinish + lapLength) % lapLength;
            if (ahead > 0 && ahead < nearest) nearest = ahead, best = driver;
        }
    }
    if (best) return best;
    for (Driver* const driver : Game().driversByRank)
        if (driver && driver != shooter && !isOut(*driver)) return driver;
    return nullptr;
}

void Weapon_ForgetChaser(const Thread* chaser) {
    for (Driver* const driver : Game().drivers) {
        if (driver && driver->incomingTracker.get() == chaser) driver->incomingTracker = nullptr;
    }
}

Thread* Weapon_NearestChaser(const Driver* driver) {
    Thread* best = nullptr;
    // A squared distance, so chasers more than about 32767 units away aren't reported.
    i64 least = 0x3FFFFFFF;
    for (Thread* thread = Game().threadBuckets[Bucket::Tracking].first; thread; thread = thread->sibling) {
        // Reads each object in this bucket as a Chaser, so a thread put there must have an object
        // that fits.
        if ((thread->flags & ThreadFlag::Dead) || !thread->instance || Thread_Object<Chaser>(thread)->target.get() != driver) continue;
        const LVec3 &at = thread->instance->matrix.t, &kart = driver->kartInstance->matrix.t;
        const i64 x = at.x - kart.x, z = at.z - kart.z;
        if (x * x + z * z < least) least = x * x + z * z, best = thread;
    }
    return best;
}

static void watchChaser(Driver& d, Thread* nearest) {
    constexpr u8 Found = 8, Lost = 15, Closed = 11;  // values of Driver::chasePulse: the marker opens from 8 to 1, and closes from 15 to 12
    // While a pulse runs, the marker follows the nearest chaser, but no new pulse starts. An
    // opening counts from 8 to 0; a closing goes from 15 to 11 and is then cut to 0, so the two
    // never mix.
    if (d.chasePulse) {
        d.incomingTracker = nearest;
        // The order matters: the pulse is lowered on whole frames only, which keeps its speed the
        // same at higher frame rates.
        if (isWholeFrame() && --d.chasePulse == Closed) d.chasePulse = 0;
    } else if (nearest) {
        // The same chaser as before needs no new pulse; another one opens the marker again.
        if ((d.kartFlags & KartFlag::Chased) && d.incomingTracker.get() == nearest) return;
        d.kartFlags |= KartFlag::Chased;
        d.incomingTracker = nearest;
        d.chasePulse = Found;
    } else if (d.kartFlags & KartFlag::Chased) {
        d.kartFlags &= ~KartFlag::Chased;
        d.incomingTracker = nullptr;
        d.chasePulse = Lost;
    }
}

void Weapon_WatchChasers(GameState& game) {
    if (!Race_IsRunning(game)) return;
    // Weapon_NearestChaser reads the kart's instance without a test, so it is checked here.
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (Driver* const driver = game.drivers[seat]; driver && driver->kartInstance) watchChaser(*driver, Weapon_NearestChaser(driver));
}

Driver* Weapon_FindDriverNear(const Instance& centre, i32 ignoreCount, i32 radiusSquared, const Driver* owner) {
    for (Driver* const driver : Game().drivers) {
        if (!driver || !driver->kartInstance || driver->kartState == KartState::MaskGrabbed || (ignoreCount > 0 && driver == owner)) continue;
        const LVec3 &a = centre.matrix.t, &b = driver->kartInstance->matrix.t;
        const i64 x = a.x - b.x, y = a.y - b.y, z = a.z - b.z;
        // Compares squares, so a radius of 100 is passed as 10000. The first driver in slot order
        // that fits is returned.
        if (x * x + y * y + z * z < radiusSquared) return driver;
    }
    return nullptr;
}
