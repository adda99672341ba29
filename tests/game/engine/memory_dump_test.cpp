// Copies the console's memory to another process, whose code usually lies at other addresses.
#include "core/digest.h"
#include "core/ids/object.h"
#include "game/engine/random.h"
#include "tests/support/fresh_arena.h"
#include "tests/support/fresh_game.h"
#include "tests/support/places.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// The parent sets this variable only for the child it starts, and its value is the folder with the
// dump. Whether it is set decides which half of the test runs.
constexpr const char* FolderVariable = "VEK_TEST_MEMORY_DUMP";

// Callbacks and pointers of the `Walker` threads must still work in another process.
struct Habit {
    const char* name;
    Fn<ThreadUpdate> next;
};
struct Walker {
    // An index and not a pointer, because `habits` belongs to the program and its address can
    // differ between the two processes.
    i32 habit;
    Ptr<u32> steps;
};

void walk(Thread* thread);
void rest(Thread* thread);
const Habit habits[] = {{"walker", callback<rest>}, {"sleeper", callback<walk>}};

void release(Thread* thread) { Instance_Release(thread->instance); }

void birthWalker(Thread* parent) {
    const i32 number = GameRng_Range(2);
    const Habit& habit = habits[number];
    Instance* const instance = BirthWithThread(1, habit.name, ThreadFlag::SmallStack | Bucket::LevelObject, 0, callback<walk>, sizeof(Walker), parent);
    if (!instance) return;
    instance->thread->destroy = callback<release>;
    *Thread_Object<Walker>(instance->thread) = {number, reinterpret_cast<u32*>(g_console + MainMemorySize + 16)};
}

void walk(Thread* thread) {
    const auto* walker = Thread_Object<Walker>(thread);
    // Walkers share one counter, the word that the test reserves with Arena_Alloc.
    ++*walker->steps;
    thread->instance->matrix.t.x += GameRng_Range(100);
    // Birth, death and a change of callback have one chance in eight each; the other five results
    // do nothing more. Death only sets a flag here, and runFrames removes the thread later.
    switch (GameRng_Range(8)) {
    case 0: birthWalker(thread); break;
    case 1: thread->flags |= ThreadFlag::Dead; break;
    case 2: Thread_SwitchUpdate(thread, habits[walker->habit].next); break;
    }
}

void rest(Thread* thread) {
    thread->sleepCount = GameRng_Range(5);
    Thread_SetUpdate(thread, callback<walk>);
}

void runFrames(int count) {
    for (; count; --count) {
        for (int i = 0; i < 8; ++i) birthWalker(nullptr);
        for (const ThreadBucket& bucket : Game().threadBuckets) Thread_RunTree(bucket.first);
        // This waits until the buckets have run, so no thread is destroyed while its tree is being
        // walked.
        Thread_DestroyDeadInBuckets();
    }
}

std::string memoryDigest() { return Sha256_Hex({g_console, ConsoleSize}); }

void runOn(const std::string& folder) {
    std::ifstream(folder + "/dump", std::ios::binary).read(reinterpret_cast<char*>(g_console), ConsoleSize);
    runFrames(500);
    // The linker defines `__ehdr_start` as the start of the loaded program, so it shows the parent
    // where this process lies.
    std::ofstream(folder + "/result") << memoryDigest() << ' ' << static_cast<const void*>(__ehdr_start);
}
}  // namespace

TEST(MemoryDump, RunsOnInAnotherProcess) {
    if (const char* folder = std::getenv(FolderVariable)) {
        runOn(folder);
        return;
    }
    const FreshLevel level;
    const FreshArena arena;
    // birthWalker writes this address into `steps` without allocating it, so the first arena block
    // must be exactly this word.
    ASSERT_EQ(Arena_Alloc(4), g_console + MainMemorySize + 16);
    Game().modelTable[1] = static_cast<ModelRecord*>(AllocMem(sizeof(ModelRecord)));
    Game().rngState[0] = 1;
    runFrames(500);

    const ScratchFolder folder;
    std::ofstream(folder / "dump", std::ios::binary).write(reinterpret_cast<const char*>(g_console), ConsoleSize);
    // The parent goes on from the state it has just dumped, with as many frames as runOn, so both
    // digests describe the same moment.
    runFrames(500);
    ASSERT_GT(Pool_Of(PoolId::Instance).takenList.count, 30) << "the world has died out and proves nothing";

    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    // An inherited shard setting could leave out the one selected test, so the child gets a single
    // shard. The quotes keep paths with spaces whole.
    const std::string command = "GTEST_TOTAL_SHARDS=1 GTEST_SHARD_INDEX=0 " + std::string(FolderVariable) + "='" + folder.path().string() + "' '" + program +
                                "' --gtest_filter=MemoryDump.RunsOnInAnotherProcess >/dev/null";
    ASSERT_EQ(std::system(command.c_str()), 0);
    std::string digest, address;
    std::ifstream(folder / "result") >> digest >> address;
    EXPECT_EQ(digest, memoryDigest());
    std::ostringstream ownAddress;
    ownAddress << static_cast<const void*>(__ehdr_start);
    if (address == ownAddress.str()) GTEST_SKIP() << "no address randomisation here: the other process had the same addresses";
}
