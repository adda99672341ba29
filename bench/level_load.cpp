// Measures changes of level, restarts and frames of a race, without a window.
#include "core/dev_switches.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/main_loop.h"
#include "psx/disc/disc.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <fstream>
#include <unistd.h>

using namespace ids;

// Returns true once a level is running and no load step is left, or false after 2,000 passes. The
// test follows the pass, so a request just made is taken up before the state is looked at.
static bool runUntilReady() {
    for (int pass = 0; pass < 2000; ++pass) {
        Game_RunPass();
        if (Globals().loadingStage == LoadingStage::Running && Globals().loadStep == LoadStep::None) return true;
    }
    return false;
}

static bool goTo(i32 level) {
    ApLevel_RequestLoad(level);
    Globals().transitionLevel = Transition::Covered;
    return runUntilReady();
}

// Starts the game once per process and brings it to Marlin Bay. Later calls only change the level,
// so each benchmark begins in the same place.
static bool start(benchmark::State& state) {
    static bool running;
    if (running) return goTo(Level::MarlinBay);
    const char* const image = std::getenv("VEK_BENCH_DISC");
    if (!image || Disc_ValidateImage(image, true) != DiscCheck::Valid) {
        state.SkipWithError("VEK_BENCH_DISC names no disc image");
        return false;
    }
    // Has to be set before the game starts and opens its sound device; it replaces any value
    // already in the environment.
    setenv("SDL_AUDIO_DRIVER", "dummy", 1);
    Dev_Switches().fast = 1;
    g_settings.skipIntro = true;
    Game_Start();
    // Set before the wait, so that a failed load doesn't make the next benchmark start the game a
    // second time.
    running = true;
    return runUntilReady() && goTo(Level::MarlinBay);
}

static void loadLevel(benchmark::State& state) {
    if (!start(state)) return;
    // `start` leaves the game in Marlin Bay, so the first target is the other level. Alternating
    // makes every iteration a real change.
    i32 level = Level::DustbowlGorge;
    for (auto _ : state) {
        if (!goTo(level) || Game().levelId != level || !Game().level) state.SkipWithError("the level does not load");
        level = level == Level::DustbowlGorge ? Level::MarlinBay : Level::DustbowlGorge;
    }
}
BENCHMARK(loadLevel)->Name("loop/change of level")->Unit(benchmark::kMillisecond);

// Linux gives these numbers in pages, of which the second is the resident part: 25,600 pages of
// 4,096 bytes are 102,400 kB.
static double residentKilobytes() {
    std::ifstream status("/proc/self/statm");
    long all = 0, resident = 0;
    status >> all >> resident;
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1024;
}

static bool startAgain() {
    Globals().loadStep = LoadStep::RestartRequested;
    Globals().transitionLevel = Transition::Covered;
    return runUntilReady();
}

static void restartRace(benchmark::State& state) {
    if (!start(state)) return;
    for (int i = 0; i < 200; ++i) startAgain();  // warm-up: these restarts aren't measured
    // Read after the warm-up, so memory that is claimed once and then reused doesn't count as
    // growth.
    const double before = residentKilobytes();
    for (auto _ : state)
        if (!startAgain()) state.SkipWithError("the race does not start again");
    state.counters["kB more"] = residentKilobytes() - before;
}
// The fixed number of iterations makes "kB more" comparable between runs: it is the growth over
// 200 restarts.
BENCHMARK(restartRace)->Name("loop/restart of a race")->Unit(benchmark::kMillisecond)->Iterations(200);

static void runFrame(benchmark::State& state) {
    if (!start(state)) return;
    for (auto _ : state) Game_RunPass();
}
BENCHMARK(runFrame)->Name("loop/frame of a race")->Unit(benchmark::kMillisecond);
