/*
 * Sets up a race in which the computer also drives the first kart, and advances it frame by frame
 * without the real main loop. The constructor prepares the level, the random numbers and the
 * drivers; `step` then moves the clock, the karts and the places, and adds the positions to a
 * hash. The state is global, so two races can't exist at the same time.
 */
#include "tests/support/robot_race.h"
#include "core/ids/archive.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/race_entry.h"
#include "game/world/kart/kart_spawn.h"
#include "game/world/race/race_births.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/start_countdown.h"
#include "game/world/robot/robot.h"
#include "tests/support/test_level.h"

#include <algorithm>

using namespace ids;

RobotRace::RobotRace(int level, u32 seed, u32 moreModes, int sixtyFrames) : FreshLevel(1, level, GameMode::Arcade | moreModes) {
    fps60Mode = sixtyFrames;
    GameState& game = Game();
    game.level = TestLevel_Load(Archive::level(level) + 1);
    Globals().levelHeader = game.level.get();
    game.overlayIndex = Overlay::Race;
    game.lapCount = 3;
    game.frameTicks = fps60Mode ? 16 : 32;
    // Both generators start from the given seed, so that a race can be repeated exactly and its
    // hash compared.
    game.rngState[0] = Globals().menuRngState[0] = seed;
    game.rngState[1] = Globals().menuRngState[1] = ~seed;
    Race_EntryState().rosterCount = -1;
    for (int seat = 0; seat < 8; ++seat) Globals().characterIds[seat] = i16(seat);
    Race_BirthDrivers(game);
    Race_ResetStartState(game, true);
    Robot_ConvertDriver(*game.drivers[0]);
}
// Runs before the destructor of `FreshLevel`, so the global pointers to the level are already
// cleared there.
RobotRace::~RobotRace() {
    fps60Mode = 0;
    Game().level = nullptr;
    Globals().levelHeader = nullptr;
}

void RobotRace::step() {
    GameState& game = Game();
    ++game.frameCount;
    ++Globals().frameCounter;
    ++frames;
    game.startCountdown -= game.frameTicks;
    // The clock starts in the same frame in which the countdown reaches zero.
    if (game.startCountdown <= 0) game.raceClock += game.frameTicks;
    for (const int bucket : {Bucket::Player, Bucket::Robot, Bucket::Other}) Thread_RunTree(game.threadBuckets[bucket].first);
    Robot_UpdateListeners();
    if (game.startCountdown <= 0) Race_UpdateLapsAndPlaces(game);
    Thread_DestroyDeadInBuckets();
    for (const Driver* driver : game.drivers) {
        if (!driver) continue;
        fastest = std::max(fastest, driver->pathSpeed);
        // Mixes in each coordinate by an exclusive or and a multiplication that wraps at 64 bits.
        // The result depends on the order too, so equal positions in different frames give
        // different hashes.
        for (const i32 place : {driver->position.x, driver->position.y, driver->position.z}) positions = (positions ^ u32(place)) * 1099511628211u;
    }
}

int RobotRace::run(int laps, int mostFrames) {
    // Empty seats count as done. The limit applies to all frames since the start: after 500
    // frames, a call with 800 drives at most 300 more.
    const auto isDone = [laps](const Driver* driver) { return !driver || driver->lapIndex >= laps || (driver->kartFlags & KartFlag::Finished); };
    while (frames < mostFrames && !std::all_of(std::begin(Game().drivers), std::end(Game().drivers), isDone)) step();
    return frames;
}
