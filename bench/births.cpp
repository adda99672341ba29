// Measures creating, running and ending the game's threads: objects whose function runs in each frame.
#include "core/ids/object.h"
#include "tests/support/fresh_game.h"

#include <benchmark/benchmark.h>

using namespace ids;

// `Run_HundredThreads` reads the bucket named here, so the two must stay the same.
static constexpr u32 Flags = ThreadFlag::SmallStack | Bucket::LevelObject;

static void nothing(Thread*) {}
// Replaces the thread's function from within that function, while the thread is being run.
static void switchOver(Thread* thread) { Thread_SwitchUpdate(thread, callback<nothing>); }

static void Birth_AndDeath(benchmark::State& state) {
    const FreshLevel level;
    // The births below name model 1, so this entry of the table needs a record first.
    Game().modelTable[1] = static_cast<ModelRecord*>(AllocMem(sizeof(ModelRecord)));
    for (auto _ : state) {
        Instance* const instance = BirthWithThread(1, "bench", Flags, 0, callback<nothing>, 8, nullptr);
        // The thread is reached through the instance, so it is marked dead before the instance is
        // released. The last call then removes it, and each iteration leaves the bucket as it
        // found it.
        instance->thread->flags |= ThreadFlag::Dead;
        Instance_Release(instance);
        Thread_DestroyDeadInBuckets();
    }
}
BENCHMARK(Birth_AndDeath);

static void Run_HundredThreads(benchmark::State& state) {
    const FreshLevel level;
    for (int i = 0; i < 100; ++i) Thread_Birth(Flags, callback<nothing>, "bench", nullptr);
    for (auto _ : state) Thread_RunTree(Game().threadBuckets[Bucket::LevelObject].first);
}
BENCHMARK(Run_HundredThreads);

static void Run_WithSwitch(benchmark::State& state) {
    const FreshLevel level;
    Thread* const thread = Thread_Birth(Flags, callback<nothing>, "bench", nullptr);
    for (auto _ : state) {
        // The previous run left `nothing` as the function, so without this line only the first
        // iteration would measure a switch.
        thread->update = callback<switchOver>;
        Thread_RunTree(thread);
    }
}
BENCHMARK(Run_WithSwitch);
