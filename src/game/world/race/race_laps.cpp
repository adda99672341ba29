/*
 * Turns the karts' distances to the finish line into laps, places and finishes.
 * Race_UpdateLapsAndPlaces measures the karts still racing, counts line crossings, ends the race
 * of karts with all laps done, sorts the field and then lets Race_EndWhenPlayersAreIn decide about
 * the whole race. Race_End in turn calls Race_EstimateTimes for karts still on their way. lapIndex
 * and the BehindLine and Finished flags carry the state from frame to frame.
 */
#include "game/world/race/race_laps.h"

#include "core/few.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/sound.h"
#include "game/asks/checks.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/lap_times.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/sound.h"
#include "game/world/kart/kart_progress.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_births.h"
#include "game/world/race/race_end.h"
#include "game/world/robot/robot.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr u32 NoLaps = GameMode::Battle | GameMode::Crystal | GameMode::NoHudMask;

void noteLapTime(const Driver& driver) {
    i32 before = 0;
    // Laps of 1000 and 1100 add up to 2100, so at clock 3300 with lapIndex 3 the third lap is
    // stored under index 2 as 1200.
    for (i32 lap = 0; lap < driver.lapIndex - 1; ++lap) before += LapTimes_Get(lap, driver.driverId);
    LapTimes_Set(driver.lapIndex - 1, Game().raceClock - before, driver.driverId);
}

void announceLap(GameState& game, const Driver& driver) {
    constexpr i32 PopupFrames = 90;
    if (driver.driverId >= game.playerCount || driver.lapIndex >= game.lapCount) return;
    Sound_PlayEffectDefault(Sound::Lap, SoundRetrigger);
    // Completing lap 2 of 3 makes lapIndex 2, so the popup shows as the last lap begins.
    if (driver.lapIndex == game.lapCount - 1) game.race.lapPopupFrames[driver.driverId & 3] = frames(PopupFrames);
}

void completeLap(GameState& game, Driver& driver) {
    if (driver.lapIndex >= game.lapCount) return;
    // Goes up first, as noteLapTime stores under lapIndex - 1 and announceLap compares the new
    // value.
    ++driver.lapIndex;
    noteLapTime(driver);
    ApCheck_LapCompleted(driver);
    announceLap(game, driver);
}

// At the finish line distanceToFinish jumps by nearly a lap. Karts that start before the line, or have driven back over the line, get no lap for the next
// crossing.
void watchFinishLine(GameState& game, Driver& driver, i32 before, i32 lapLength) {
    // With a lap of 1000, near is 250 and far is 750: 40 to 980 is a crossing forwards, 980 to 40
    // one backwards, and 300 to 280 neither.
    const i32 now = driver.distanceToFinish, near = lapLength / 4, far = lapLength - near;
    if (before < near && now > far) {
        if (driver.kartFlags & KartFlag::BehindLine)
            driver.kartFlags &= ~KartFlag::BehindLine;
        else
            completeLap(game, driver);
    } else if (before > far && now < near) {
        driver.kartFlags |= KartFlag::BehindLine;
    }
}

// If several karts finish in the same frame, the one that is further ahead is first.
void endRaces(GameState& game) {
    // Race_EndForDriver marks one kart per round, which lets the loop end and gives the next kart
    // the following place. Karts that have just crossed lie near a full lap, so 960 beats 980.
    for (;;) {
        Driver* next = nullptr;
        for (const Ptr<Driver> driver : game.drivers) {
            const bool isIn = driver && driver->lapIndex >= game.lapCount && !(driver->kartFlags & KartFlag::Finished);
            if (isIn && (!next || driver->distanceToFinish < next->distanceToFinish)) next = driver;
        }
        if (!next) return;
        Race_EndForDriver(*next);
    }
}

void updatePlaces(GameState& game, i32 lapLength) {
    Driver* order[std::extent_v<decltype(GameState::drivers)>];
    i32 count = 0;
    for (const Ptr<Driver> driver : game.drivers)
        if (driver) order[count++] = driver;
    Few_Sort(order, order + count, [&](const Driver* a, const Driver* b) {
        const bool aDone = a->kartFlags & KartFlag::Finished, bDone = b->kartFlags & KartFlag::Finished;
        // Finished karts stay ahead in the order of their ranks, however far the others have
        // driven.
        if (aDone || bDone) return aDone && (!bDone || a->rank < b->rank);
        const i64 pa = Race_Progress(*a, lapLength), pb = Race_Progress(*b, lapLength);
        return pa != pb ? pa > pb : a->distanceToFinish < b->distanceToFinish;
    });
    std::fill(std::begin(game.driversByRank), std::end(game.driversByRank), nullptr);
    for (i32 place = 0; place < count; ++place) {
        game.driversByRank[place] = order[place];
        order[place]->rank = i16(place);
    }
}
}  // namespace

i64 Race_Progress(const Driver& driver, i32 lapLength) {
    const i32 behind = driver.kartFlags & KartFlag::BehindLine ? 1 : 0;
    // With a lap of 1000, a kart on the grid 200 before the line has 1000 * (0 + 1 - 1) - 200 =
    // -200. Once over the line, at distance 980 and without BehindLine, it has 20. Without the
    // subtraction the grid would count as 800, ahead of karts that have crossed.
    return i64(lapLength) * (driver.lapIndex + 1 - behind) - driver.distanceToFinish;
}

void Race_UpdateLapsAndPlaces(GameState& game) {
    const i32 lapLength = Track_LapLength(game.level);
    if (!lapLength || (game.gameMode & NoLaps)) return;
    for (const Ptr<Driver> driver : game.drivers) {
        if (!driver || (driver->kartFlags & KartFlag::Finished)) continue;
        // Must be read before the update overwrites it, as a crossing shows as a jump between the
        // two values.
        const i32 before = driver->distanceToFinish;
        Kart_UpdateTrackDistance(driver);
        if (before != NotPlaced)
            watchFinishLine(game, *driver, before, lapLength);
        else if (driver->distanceToFinish > lapLength / 2)
            driver->kartFlags &= ~KartFlag::BehindLine;  // on this track the grid is past the finish line
    }
    // Runs before the sort, so that new finishers already have the rank by which updatePlaces
    // orders them.
    endRaces(game);
    if (game.gameMode & GameMode::RaceOver) return;  // the places are final
    updatePlaces(game, lapLength);
    Race_EndWhenPlayersAreIn(game);
}

void Race_EndForDriver(Driver& driver) {
    if (driver.kartFlags & KartFlag::Finished) return;
    i16 place = 0;
    for (const Ptr<Driver> other : Game().drivers)
        if (other && (other->kartFlags & KartFlag::Finished)) ++place;
    // place is the number of karts already in, 0 for the winner, so this kart's own flag is set
    // later. After RaceOver the rank is kept.
    if (!(Game().gameMode & GameMode::RaceOver)) driver.rank = place;
    Kart_FinalizeRaceStats(&driver);
    driver.kartFlags |= KartFlag::Finished;
    const Thread* const thread = driver.kartInstance ? driver.kartInstance->thread.get() : nullptr;
    if (thread && thread->modelIndex == Model::PlayerKart) Robot_ConvertDriver(driver);
}

void Race_EstimateTimes(GameState& game) {
    const i32 lapLength = Track_LapLength(game.level);
    if (!lapLength || (game.gameMode & NoLaps)) return;
    const i64 whole = i64(lapLength) * game.lapCount;
    i32 before = game.raceClock;  // no kart gets a better time than the kart ahead
    for (const Ptr<Driver> driver : game.driversByRank) {
        if (!driver || (driver->kartFlags & (KartFlag::Finished | KartFlag::StatsFinal))) continue;
        Kart_FinalizeRaceStats(driver);
        // At clock 6000, a kart with 2000 of 3000 units done gets 6000 * 3000 / 2000 = 9000, or
        // 9500 if the kart ahead has 9500. The lower bound of a sixteenth keeps a kart at or
        // behind the line from giving a zero or negative divisor.
        const i64 done = std::clamp<i64>(Race_Progress(*driver, lapLength), whole / 16, whole);
        before = driver->raceTime = i32(std::clamp<i64>(game.raceClock * whole / done, before, LongestRaceTime));
    }
}
