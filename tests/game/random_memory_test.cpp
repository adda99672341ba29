// Damages the memory of a running game at random. The game must not touch memory outside its own. VEK_FUZZ_MEMORIES sets the number of runs, VEK_FUZZ_FIRST the
// first one.
#include "core/ids/game_mode.h"
#include "core/ids/progress.h"
#include "core/suspect.h"
#include "game/engine/mempack.h"
#include "psx/fixed_blocks.h"
#include "tests/support/running_game.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include <span>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace ids;

namespace {
// Carries the number of the damage to the child process. Without it, the test that does the damage
// is skipped.
constexpr const char* NumberVariable = "VEK_TEST_RANDOM_MEMORY";
// Exit codes of the child. The ones from 40 on come from the fault handler, and of these only
// Elsewhere fails the test: a fault in the game's own memory, a long loop or a bad division is an
// accepted end.
enum End { Survived = 0, Refused = 1, InGamesMemory = 40, Elsewhere, Held, BadNumbers };

int numberOf(const char* variable, int unset) {
    const char* const value = std::getenv(variable);
    return value ? std::atoi(value) : unset;
}

// Ends the process at once with _exit, because destructors and exit handlers would run over
// damaged memory. For a bad access, the address decides between the two codes.
void onFault(int signal, siginfo_t* info, void*) {
    if (signal == SIGXCPU) _exit(Held);
    if (signal == SIGFPE) _exit(BadNumbers);
    _exit(Suspect_IsGamesMemory(reinterpret_cast<std::uintptr_t>(info->si_addr)) ? InGamesMemory : Elsewhere);
}

// Has to run after the place is loaded and before the damage, so that just the consequences of the
// damage are sorted by the handler.
void watchFaults() {
    // The handler needs a stack of its own: after an endless recursion the usual one has no room
    // left. It is static because it must outlive this function.
    static char stack[256 << 10];
    stack_t own = {};
    own.ss_sp = stack;
    own.ss_size = sizeof stack;
    sigaltstack(&own, nullptr);
    struct sigaction action = {};
    action.sa_sigaction = onFault;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGXCPU}) sigaction(signal, &action, nullptr);
    rusage used;
    getrusage(RUSAGE_SELF, &used);
    constexpr rlim_t Seconds = 20;  // processor time after which a run ends; no failure, since the damage may cause an endless loop
    // The limit counts from the start of the process, so the time already used is added. The hard
    // limit stays open, so that SIGXCPU reaches the handler and the process isn't killed.
    const rlimit limit = {rlim_t(used.ru_utime.tv_sec + used.ru_stime.tv_sec) + Seconds, RLIM_INFINITY};
    setrlimit(RLIMIT_CPU, &limit);
}

u32 randomWord(std::mt19937& random) {  // multiples of 4, because the sanitizers end the program at an unaligned pointer
    const u32 any = u32(random()) & ~3u;
    switch (random() % 6) {
    case 0: return any;
    case 1:
    // Two cases in six give an address inside the console's memory, which a simple range check
    // would accept.
    case 2: return ConsoleBase + any % ConsoleSize;
    case 3: return any % 0x8000000;  // an address below the game's memory, where nothing is
    case 4: return any % 256;
    // The largest multiples of 4, read as unsigned and as signed numbers. Since `any` is a
    // multiple of 4, each comes half the time.
    default: return any % 8 ? 0xFFFFFFFC : 0x7FFFFFFC;
    }
}

void fill(std::span<u8> memory, std::mt19937& random) {
    constexpr u32 Sparse[] = {1, 16, 256, 4096};
    // One density for the whole call: from every word down to about one in 4096. Dense damage
    // tends to stop the game early, while sparse damage lets it get further.
    const u32 every = Sparse[random() % std::size(Sparse)];
    for (std::size_t at = 0; at + 4 <= memory.size(); at += 4) {
        if (random() % every) continue;
        const u32 word = randomWord(random);
        std::memcpy(&memory[at], &word, sizeof word);
    }
}

std::span<u8> blockOf(fixed_blocks::Id id) {
    const FixedBlock& block = fixed_blocks::Placed.block[id];
    return {static_cast<u8*>(PsxSpace_ToHost(block.address)), block.size};
}

// The length itself lies outside the returned span, so damage to the file doesn't change it.
std::span<u8> loadedFile(const void* start) {  // the file's length is stored in front of the file
    u32 size;
    std::memcpy(&size, static_cast<const u8*>(start) - 4, 4);
    return {static_cast<u8*>(const_cast<void*>(start)), size};
}

void spoilNumbers(std::mt19937& random) {
    // One span covers both records, which counts on GameState lying directly behind GameGlobals.
    const std::span<u8> records(reinterpret_cast<u8*>(&Globals()), sizeof(GameGlobals) + sizeof(GameState));
    const std::span<u8> blocks[] = {blockOf(fixed_blocks::Hud), blockOf(fixed_blocks::Menu), blockOf(fixed_blocks::Globals), blockOf(fixed_blocks::Roster)};
    // The upper limit is itself random, from 16 to 1024 attempts, so that small damage is as
    // common as large.
    for (u32 left = 1 + random() % (16u << random() % 7); left; --left) {
        const std::span<u8> block = random() % 4 ? records : blocks[random() % std::size(blocks)];
        const std::size_t at = random() % (block.size() / 4) * 4;
        u32 word;
        std::memcpy(&word, &block[at], 4);
        // One unsigned comparison checks both ends, since a word below ConsoleBase wraps round to
        // a huge number.
        if (word - ConsoleBase < ConsoleSize) continue;  // pointers stay as they are: the other kinds of damage change them
        // Either one byte changes or the whole word becomes a small number between -1023 and 1023.
        if (random() % 2)
            block[at + random() % 4] = u8(random());
        else
            std::memcpy(&block[at], &(word = random() % 2 ? u32(random() % 1024) : u32(-i32(random() % 1024))), 4);
    }
}

// The number alone determines the kind of damage and the random sequence, so a failure can be
// repeated by its number. The kinds are the level file, the models, the numbers, and the memory
// pack with the fixed blocks.
void spoil(int number) {
    std::mt19937 random{u32(number)};
    switch (number % 4) {
    case 0: return fill(loadedFile(Game().level.get()), random);
    case 1:
        for (const ModelRecord* const model : Game().modelTable)
            if (model) fill({reinterpret_cast<u8*>(const_cast<ModelRecord*>(model)), 4096}, random);
        return;
    case 2: return spoilNumbers(random);
    default:
        fill({g_console, MemPackBackingSize}, random);
        for (int block = fixed_blocks::Globals; block <= fixed_blocks::Scratch; ++block) fill(blockOf(fixed_blocks::Id(block)), random);
    }
}

class RandomMemory : public RunningGame {
protected:
    void SetUp() override {
        const char* const number = std::getenv(NumberVariable);
        // In the ordinary run the test is skipped, so no game is set up.
        if (!number) return;
        setenv("VEK_DEV_RANDOM", std::to_string(std::atoi(number) + 1).c_str(), 1);
        RunningGame::SetUp();
    }
    // Empty because the child leaves through _exit and the ordinary run has set up no game.
    void TearDown() override {}

    // Loads one of several levels or screens, and lets simulated players press random buttons there.
    static void goToPlace(int number) {
        constexpr struct {
            i32 level;
            u32 mode;
            u8 players;
            i16 page = 0;
        } Places[] = {{Level::WyrmQuarry, GameMode::Arcade, 1},
                      {Level::MainMenu, GameMode::Battle, 4, MenuPage::BattleSetup},
                      {Level::Credits44, GameMode::Adventure, 1},
                      {Level::PrismHollow, GameMode::Adventure, 1},
                      {Level::MainMenu, GameMode::Arcade, 2, MenuPage::CharacterSelect},
                      {Level::BlastYard, GameMode::Battle, 4},
                      {Level::DriftwoodShore, GameMode::Adventure, 1},
                      {Level::Ending43, GameMode::Adventure, 1}};
        const auto& place = Places[std::size_t(number) % std::size(Places)];
        // These three are set before `go`, since the load depends on them.
        Game().playerCount2 = place.players;
        Game().gameMode = place.mode;
        Globals().mainMenuScreen = place.page;
        go(place.level);
        pass(60);
    }
    static void pass(int frames) {
        for (int frame = 0; frame < frames && Game_RunPass(); ++frame) ++Dev_Switches().frameCounter;
    }
};
}  // namespace

TEST_F(RandomMemory, RunsInAProcessOfItsOwn) {
    const char* const number = std::getenv(NumberVariable);
    if (!number) GTEST_SKIP() << "the other test starts it";
    constexpr int Kinds = 4;
    // Four numbers in a row share a place and differ in the kind of damage. The default nine thus
    // cover two places fully and begin a third, and 32 would cover all pairs.
    goToPlace(std::atoi(number) / Kinds);
    watchFaults();
    spoil(std::atoi(number));
    pass(60);
    // Skips the teardown, which would work on the damaged memory.
    _exit(Survived);
}

// Starts this same program once for each number, since damage or a crash must not reach the test
// process itself. The children run one after the other and write to the same log.
TEST(SpoiledMemory, SpoilsNothingElse) {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    const std::string log = std::filesystem::temp_directory_path() / ("vek-random-memory-" + std::to_string(getpid()));
    const int first = numberOf("VEK_FUZZ_FIRST", 0), count = numberOf("VEK_FUZZ_MEMORIES", 9);
    std::map<int, int> ends;
    for (int number = first; number < first + count; ++number) {
        // The child gets its own shard settings, because those of an outer run could exclude the
        // one test that the filter names.
        const std::string command = "GTEST_TOTAL_SHARDS=1 GTEST_SHARD_INDEX=0 ASAN_OPTIONS=detect_leaks=0 " + std::string(NumberVariable) + "=" +
                                    std::to_string(number) + " '" + program + "' --gtest_filter=RandomMemory.RunsInAProcessOfItsOwn >'" + log + "' 2>&1";
        const int status = std::system(command.c_str());
        std::ifstream file(log);
        const std::string said{std::istreambuf_iterator<char>(file), {}};
        ++ends[WIFEXITED(status) ? WEXITSTATUS(status) : -1];
        EXPECT_EQ(said.find("AddressSanitizer"), std::string::npos) << "memory " << number << ":\n" << said.substr(said.find("==ERROR"), 3000);
        EXPECT_NE(WEXITSTATUS(status), Elsewhere) << "memory " << number << " led out of the game's:\n" << said;
    }
    std::filesystem::remove(log);
    for (const auto& [end, times] : ends) std::printf("%d ended with %d\n", times, end);
}
