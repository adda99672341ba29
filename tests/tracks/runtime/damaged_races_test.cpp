// Races on damaged levels that pass the checks for packages. A race on a sound level must then be the same as before, since the sanitizers can't see wrong
// writes within the console's memory. For a longer run: VEK_FUZZ_RACES=2000 vek_tests --gtest_filter='DamagedTracks*'. VEK_FUZZ_FIRST: number of the first
// damaged level. After VEK_FUZZ_SECONDS no further damaged level is raced.
#include "core/dev_race.h"
#include "core/digest.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/draw/instance_draw.h"
#include "game/engine/driver.h"
#include "game/engine/mempack.h"
#include "game/engine/random.h"
#include "game/world/kart/custom_racers.h"
#include "tests/support/made_racer.h"
#include "tests/support/places.h"
#include "tests/support/running_game.h"
#include "tracks/runtime/active_track.h"
#include "tracks/runtime/level_pair.h"
#include "tracks/store/package_folder.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>

using namespace ids;

namespace {
// `unset` is used only if the variable does not exist. A variable that holds no number gives 0, as
// atoi does.
int numberOf(const char* variable, int unset) {
    const char* const value = std::getenv(variable);
    return value ? std::atoi(value) : unset;
}

std::vector<PackageHolder> madePackages() {
    const ScratchFolder folder;
    const std::string packages = folder / "packages";
    EXPECT_EQ(std::system((Places_Program("testdisc").string() + " --packages " + packages + " >/dev/null").c_str()), 0);
    std::vector<PackageHolder> made;
    // The standard leaves the order of directory_iterator open, so a caller can't count on a
    // certain package being first.
    for (const auto& entry : std::filesystem::directory_iterator(packages))
        made.push_back(PackageFolder_LoadVerified(entry.path().string(), entry.path().filename().string()));
    return made;
}

// Copies the bytes, since an offset in a byte vector need not be aligned for a u32. There is no
// range check: the caller has to keep at + 4 within the file.
u32 wordAt(const std::vector<u8>& file, std::size_t at) {
    u32 word;
    std::memcpy(&word, &file[at], 4);
    return word;
}

// Places where damage can do most harm: pointers, and the first words to which each pointer leads. These can be counts or indexes.
std::vector<u32> tellingWords(const std::vector<u8>& file) {
    constexpr u32 RecordWords = 24;
    // The file is a length word, the payload, a word with the byte count of the pointer map, and
    // the map. With a payload of 1000 bytes, the payload is at 4 to 1003, the byte count at 1004
    // and the first slot at 1008.
    const u32 payload = wordAt(file, 0), end = u32(file.size());
    std::vector<u32> words;
    for (u32 at = 8 + payload; at + 4 <= end; at += 4) {
        // Slots and targets are offsets within the payload, so 4 is added to get a place in the
        // file. Slot 0x10 is at byte 20.
        const u32 slot = wordAt(file, at), target = wordAt(file, 4 + slot);
        words.push_back(4 + slot);
        // Stops at the end of the payload, so that the pointer map is never listed as a target. A
        // word to which several pointers lead is listed several times and is chosen more often.
        for (u32 i = 0; i < RecordWords && target + 4 * i + 4 <= payload; ++i) words.push_back(4 + target + 4 * i);
    }
    return words;
}

// Some changes are half a word long, as many indexes are.
void damageOnPurpose(std::vector<u8>& file, std::mt19937& random) {
    // The values around `payload` test the limit for pointers: payload - 4 is the last word
    // inside, and payload is the first offset outside.
    const u32 payload = wordAt(file, 0), words[] = {0, 4, payload - 4, payload, payload + 4, 0x7FFFFFFC, 0x80000000, 0x80010000, 0xFFFFFFFF, 0xFFFF, 0x7FFF};
    static std::map<std::size_t, std::vector<u32>> known;  // results of `tellingWords`, by the size of the file, which is different for each file here
    std::vector<u32>& telling = known[file.size()];
    // The list has to come from an undamaged file, because it follows the pointers without
    // checking them. Both callers pass a fresh copy of a sound file, so this holds at the first
    // call for each size.
    if (telling.empty()) telling = tellingWords(file);
    for (u32 changes = 1 + random() % 3; changes; --changes) {
        // With `half` at 0 the whole word is replaced, at 1 its first two bytes, at 2 its last
        // two. On a little-endian machine the two bytes copied are the low half of the value, so
        // 0x7FFFFFFC gives 0xFFFC.
        const u32 at = telling[random() % telling.size()], half = random() % 3;
        std::memcpy(&file[at + (half == 2 ? 2 : 0)], &words[random() % std::size(words)], half ? 2 : 4);
    }
}

void damage(std::vector<u8>& lev, std::mt19937& random) {
    u32 payload;
    std::memcpy(&payload, lev.data(), 4);
    const u32 words[] = {0, 1, 0xFFFFFFFF, 0x7FFFFFFF, 0x80000000, 0x80010000, 255, 65535, payload - 4, u32(random() % payload), u32(random())};
    for (u32 changes = 1 + random() % 24; changes; --changes) {
        // Three changes in four fall anywhere in the payload, the others in its first 404 bytes.
        // Whole words are counted from byte 4, so neither the length word nor the pointer map is
        // changed. In the short range, the last possible place is 4 + 100 * 4 = 404.
        const u32 within = random() % 4 ? payload : 404, at = 4 + (u32(random()) % (within / 4)) * 4;
        if (random() % 3)
            std::memcpy(&lev[at], &words[random() % std::size(words)], 4);
        else
            lev[at + random() % 4] = u8(random());
    }
}

// Copies the whole package, so `sound` stays as it is, and changes only files with the role "lev".
// The copy keeps the report of the sound package until a caller replaces it, as damagedCopy does.
template <class Change> std::shared_ptr<VerifiedPackage> copyWith(const VerifiedPackage& sound, Change change) {
    auto package = std::make_shared<VerifiedPackage>(sound);
    for (std::size_t i = 0; i < package->files.size(); ++i)
        if (package->manifest.files[i].role == "lev") change(package->files[i]);
    return package;
}

// The number is the seed, so the same number and package give the same damage again. Further tries
// go on with the same generator and thus make other changes. After 1000 tries without a usable
// level the result is null, which the caller has to check.
PackageHolder damagedCopy(const VerifiedPackage& sound, u32 number) {
    std::mt19937 random(number);
    for (int tries = 0; tries < 1000; ++tries) {
        const auto package = copyWith(sound, [&](std::vector<u8>& lev) { number % 2 ? damageOnPurpose(lev, random) : damage(lev, random); });
        for (std::size_t i = 0; i < package->files.size(); ++i)
            if (const std::string& role = package->manifest.files[i].role; (role == "vrm" || role == "sca") && random() % 4 == 0) {
                std::vector<u8>& file = package->files[i];
                for (u32 changes = 1 + random() % 8; changes; --changes) file[random() % std::min<std::size_t>(file.size(), 8192)] = u8(random());
            }
        // Only damage that passes the checks is of use here, since the race code is what is
        // tested. The new report replaces the copied one, so that it describes the damaged files.
        LevelReport report = sound.report;
        if (!LevelReport_VerifyFiles(package->file("lev"), package->file("vrm"), report) || !LevelReport_IsRaceReady(&report)) continue;
        package->report = report;
        return package;
    }
    return nullptr;
}

// Adds a custom racer to the game while the object exists. `take` damages the racer's model and chooses the racer for the player.
class DamagedRacer {
public:
    // The model file does not exist until `take` writes it. The slot is that of the last entry,
    // and the destructor removes the last entry, so no other racer may be added after this one
    // while the object exists.
    DamagedRacer() {
        RacerEntry racer;
        racer.id = "damaged";
        racer.character = Character;
        racer.modelPath = m_folder / "kart.mdl";
        Racers_Table().push_back(racer);
        m_slot = Racers_Count() - 1;
    }
    ~DamagedRacer() {
        // The pick is undone first, so that it does not refer to an entry that is gone. The
        // character set by `take` is not put back here: the test does that.
        Racer_SetPlayerPick(0, -1);
        Racers_Table().pop_back();
    }
    void take(u32 number) {
        std::mt19937 random(number);
        std::vector<u8> model = m_racer.files.model;
        random() % 2 ? damageOnPurpose(model, random) : damage(model, random);
        std::ofstream(m_folder / "kart.mdl", std::ios::binary).write(reinterpret_cast<const char*>(model.data()), std::streamsize(model.size()));
        // The file has changed under the same path, so what was found out about the former model
        // must not be kept.
        Racers_Table()[std::size_t(m_slot)].modelState = RacerEntry::ModelState::Unknown;
        // Adds 1 if the damaged model is accepted. The racer is picked in either case, so refused
        // models are tried in a race too.
        m_used += Racer_HasModel(m_slot);
        Racer_SetPlayerPick(0, m_slot);
        Globals().characterIds[0] = Character;
    }
    int used() const { return m_used; }

private:
    static constexpr i32 Character = 3;
    ScratchFolder m_folder;
    MadeRacer m_racer{Character};
    i32 m_slot;
    int m_used = 0;
};

class DamagedTracks : public RunningGame {
protected:
    void SetUp() override {
        DevEnv_RaceSettings().autopilot = Autopilot::Steers;
        RunningGame::SetUp();
    }
    void TearDown() override {
        // Loads the settings anew in place of the autopilot chosen in SetUp, so that later tests
        // do not inherit it.
        DevEnv_LoadRaceSettings();
        ActiveTrack_Clear();
        RunningGame::TearDown();
    }
    static void seedRandom() {  // call before and after loading a level, so that each race has the same random numbers
        Globals().frameCounter = Game().frameCount = 0;
        Rand_Seed(1);
        Globals().menuRngValue = 1;
        for (u32& word : Globals().menuRngState) word = 1;
        for (u32& word : Game().rngState) word = 1;
    }
    static void race(i32 level, int frames) {
        GameState& game = Game();
        game.playerCount2 = 1;
        game.gameMode = GameMode::Arcade;
        game.lapCount = 3;  // usually set by a menu
        seedRandom();
        go(level);
        seedRandom();
        // Leaves out the intro and cuts the countdown to the ticks of one frame, so that nearly
        // all the frames are spent driving.
        game.gameMode &= ~u32(GameMode::StartIntro);
        game.startCountdown = game.frameTicks;
        // Ends early if the game leaves the level, which is how the callers notice a refusal. A
        // failed ASSERT_TRUE ends only this function, and the caller goes on.
        for (int frame = 0; frame < frames && game.levelId == level; ++frame) ASSERT_TRUE(Game_RunPass());
    }
    static u32 hashOfRaceOnDisc() {
        constexpr int Frames = 240;
        race(Level::WyrmQuarry, Frames);
        u32 hash = 0x811C9DC5u;
        // The hash of one driver is the start value for the next, so the result depends on all
        // positions and on their order. Empty driver slots are skipped.
        for (const Ptr<Driver> driver : Game().drivers)
            if (driver) hash = Fnv1a32({reinterpret_cast<const u8*>(&driver->position), sizeof driver->position}, hash);
        return hash;
    }
};
}  // namespace

TEST_F(DamagedTracks, LeaveNothingBehind) {
    constexpr int TenSeconds = 300, TwoSeconds = 60;
    const std::vector<PackageHolder> sound = madePackages();
    ASSERT_EQ(sound.size(), 3u);
    const u32 usual = hashOfRaceOnDisc();
    // Two races on sound data must already agree. Otherwise a difference at the end would say
    // nothing about damage.
    ASSERT_EQ(hashOfRaceOnDisc(), usual);
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(numberOf("VEK_FUZZ_SECONDS", 36000));
    const int first = numberOf("VEK_FUZZ_FIRST", 0), races = numberOf("VEK_FUZZ_RACES", 4);
    int refused = 0, raced = 0;
    const i16 character = Globals().characterIds[0];
    // Held in an optional so that the racer can be removed before the last race, while the test is
    // still running.
    std::optional<DamagedRacer> racer(std::in_place);
    for (int number = first; number < first + races; ++number) {
        // Printed and flushed before the race, so that after a crash the last line tells which
        // number to give to VEK_FUZZ_FIRST.
        if (races > 10) std::printf("level %d\n", number), std::fflush(stdout);
        ActiveTrack_Clear();
        // The number chooses both the package and the kind of damage. Number 4 takes package 4 % 3
        // = 1 with scattered changes, and number 5 takes package 2 with changes at telling words.
        PackageHolder package = damagedCopy(*sound[std::size_t(number) % sound.size()], u32(number));
        ASSERT_TRUE(package && ActiveTrack_Set(std::move(package), CustomTrackHost, ModeKind::Arcade));
        racer->take(u32(number));
        race(CustomTrackHost, races > 10 ? TwoSeconds : TenSeconds);
        ++raced;
        refused += Game().levelId != CustomTrackHost;
        if (std::chrono::steady_clock::now() > end) break;
    }
    std::printf("%d damaged levels, %d of them refused; %d damaged racers took part\n", raced, refused, racer->used());
    // Racer, character and track all have to be back as they were before the last race, or the
    // hash would differ without any wrong write.
    racer.reset();
    Globals().characterIds[0] = character;
    ActiveTrack_Clear();
    EXPECT_EQ(hashOfRaceOnDisc(), usual);
}

// The game must race or refuse a level, however large the level is.
TEST_F(DamagedTracks, LargeLevelsAreRacedOrRefused) {
    constexpr u32 Step = 400000, Steps = 20, Few = 30;
    const PackageHolder sound = madePackages().front();
    u32 raced = 0;
    for (u32 step = 1; step <= Steps; ++step) {
        const auto package = copyWith(*sound, [&](std::vector<u8>& lev) {
            u32 payload;
            std::memcpy(&payload, lev.data(), 4);
            // The zeros go between the payload and the pointer map. Existing offsets stay right,
            // and only the length word has to follow.
            lev.insert(lev.begin() + 4 + payload, step * Step, 0);
            payload += step * Step;
            std::memcpy(lev.data(), &payload, 4);
        });
        ActiveTrack_Clear();
        ASSERT_TRUE(ActiveTrack_Set(package, CustomTrackHost, ModeKind::Arcade));
        race(CustomTrackHost, Few);
        // The count equals the step only if every smaller level was raced too. If step 5 were
        // refused and step 6 raced, the count would be 5 and the check would fail.
        if (Game().levelId == CustomTrackHost) { EXPECT_EQ(++raced, step) << "a smaller one was refused"; }
    }
    EXPECT_GT(raced, 8u);
    // At least one size has to be refused, or the limit would not have been reached. The largest
    // level adds 20 * 400000 = 8000000 bytes.
    EXPECT_LT(raced, Steps);
    EXPECT_EQ(Game().levelId, Level::MainMenu);
}

TEST_F(DamagedTracks, ObjectsWithoutRoomAreNotThere) {
    constexpr u32 Objects = 60000, Few = 30;
    const auto package = copyWith(*madePackages().front(), [&](std::vector<u8>& lev) {
        const u32 payload = wordAt(lev, 0), whole = payload + Objects * u32(sizeof(InstanceDef));
        // A new table of zeroed objects is appended to the payload. It begins where the old
        // payload ended, so the old length is also the offset written to `instances` below.
        lev.insert(lev.begin() + 4 + payload, whole - payload, 0);
        std::memcpy(lev.data(), &whole, 4);
        std::memcpy(&lev[4 + offsetof(LevelHeader, instanceCount)], &Objects, 4);
        std::memcpy(&lev[4 + offsetof(LevelHeader, instances)], &payload, 4);
    });
    ASSERT_TRUE(ActiveTrack_Set(package, CustomTrackHost, ModeKind::Arcade));
    race(CustomTrackHost, Few);
    GameState& game = Game();
    ASSERT_EQ(game.levelId, CustomTrackHost);
    EXPECT_LT(game.level->instanceCount, Objects);

    const u32 room = game.pools[int(PoolId::Instance)].itemCount;  // number of instances that one view can draw
    Instance* const seen = game.instanceDrawList->instance;
    ASSERT_TRUE(seen);
    seen->flags |= InstanceFlag::NoOrderingRun;
    // Twice as many entries as one view can draw, and one more for the null that ends the list.
    // Each entry takes four bytes.
    auto* const list = static_cast<ConsolePtr<Instance>*>(AllocMem(i32(2 * room + 1) * 4));
    std::fill_n(list, 2 * room, ConsolePtr<Instance>(seen));
    list[2 * room] = nullptr;
    game.cameras[0].instances = list;
    Instances_DrawPass(game);
    u32 drawn = 0;
    // The draw list has no count of its own and ends at the first entry without an instance.
    // Exactly `room` entries must be there: the surplus is dropped, and the end mark is still in
    // place.
    for (const InstanceDrawEntry* entry = game.instanceDrawList; entry->instance; ++entry) ++drawn;
    EXPECT_EQ(drawn, room);
}
