/*
 * Checks how a custom track package, once made active, takes over the files, laps, sounds and
 * recording identity of one level, and how clearing it gives the level back. The active track is
 * shared state outside the fixture, and ActiveTrack_Set refuses a second track while one is set,
 * so a test that changes tracks has to clear first. The tests that look at a loaded level put it
 * into Game().level and set the track before they call CustomLoad_OnLevelLoaded. Tracks set for a
 * seed go through ActiveTrack_SetForSeed and follow other rules than those set for a kind of race.
 */
#include "tracks/runtime/active_track.h"

#include "ap/runtime/race_rules.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/loading/cd.h"
#include "game/engine/sound/custom_music.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_state.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/race/recording_identity.h"
#include "psx/disc/disc.h"
#include "states/asks.h"
#include "tests/support/fresh_game.h"
#include "tests/support/made_racer.h"
#include "tests/support/places.h"
#include "tests/support/publisher_peers.h"
#include "tests/support/sound.h"
#include "tests/support/test_disc.h"
#include "tests/tracks/small_level.h"
#include "tests/tracks/store/test_package.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace ids;

namespace {
class ActiveTrackTest : public testing::Test {
protected:
    FreshGame game{1, CustomTrackHost, GameMode::Arcade};
    const PackageHolder package = TestPackage().addRaceSettings(5).build();
    std::string refusal;

    // The active track outlives the fixture object. One left behind would make the next test fail
    // at its first ActiveTrack_Set.
    void TearDown() override { ActiveTrack_Clear(); }
};
}  // namespace

TEST_F(ActiveTrackTest, TakesThePlaceOfOneLevelForOneKindOfRace) {
    ASSERT_TRUE(ActiveTrack_Set(package, CustomTrackHost, ModeKind::TimeTrial, &refusal)) << refusal;
    EXPECT_EQ(ActiveTrack_Laps(), 5);
    EXPECT_TRUE(ActiveTrack_IsActiveFor(CustomTrackHost, ModeKind::TimeTrial));
    EXPECT_FALSE(ActiveTrack_IsActiveFor(CustomTrackHost, ModeKind::Arcade));
    EXPECT_FALSE(ActiveTrack_IsActiveFor(CustomTrackHost, ModeKind::None));
    EXPECT_EQ(CustomTrack_LevelIdOrCustom(), ReportedLevelCustom);
    // A level owns eight entries in a row, 8 * level to 8 * level + 7. The entries on either side
    // belong to its neighbours and must not be replaced.
    constexpr i32 First = 8 * CustomTrackHost;
    for (i32 entry = First; entry < First + 8; ++entry) {
        const auto file = CustomTrack_LevelFile(entry);
        ASSERT_TRUE(file) << entry;
        // First is a multiple of eight, so even entries give the textures and odd ones the level.
        // Comparing data pointers instead of bytes shows that the package's own buffers are handed
        // out.
        EXPECT_EQ(file->data(), package->file(entry % 2 ? "lev" : "vrm").data());
    }
    EXPECT_FALSE(CustomTrack_LevelFile(First - 1) || CustomTrack_LevelFile(First + 8));

    EXPECT_FALSE(ActiveTrack_Set(package, CustomTrackHost, ModeKind::TimeTrial)) << "one at a time";
    ActiveTrack_ClearUnlessLevel(CustomTrackHost);
    EXPECT_TRUE(ActiveTrack_IsSet());
    // Going to the host level keeps the track, and going to another level, such as the menu, drops
    // it together with its files.
    ActiveTrack_ClearUnlessLevel(Level::MainMenu);
    EXPECT_FALSE(ActiveTrack_IsSet());
    EXPECT_FALSE(CustomTrack_LevelFile(First));
}

TEST_F(ActiveTrackTest, ItsStatesAndLanesAreItsOwn) {
    CustomTrackIdentity none, own;
    ActiveTrack_WriteStateIdentity(none);
    EXPECT_EQ(none.state, 0u);
    ASSERT_TRUE(ActiveTrack_Set(package, CustomTrackHost, ModeKind::TimeTrial, &refusal)) << refusal;
    ActiveTrack_WriteStateIdentity(own);
    EXPECT_EQ(own.state, 1u);
    EXPECT_EQ(std::string(own.uuid), package->manifest.uuid);
    EXPECT_EQ(std::string(own.levelDigest), package->report.levSha256);
    // Level and game mode are the same in both calls. The result changes from 2 to 0 through the
    // active track alone.
    EXPECT_EQ(Race_ComputeRecordingIdentity(Game()), 2);
    EXPECT_TRUE(Race_RecordingIdentity().valid && Race_RecordingIdentity().revision);
    ActiveTrack_Clear();
    EXPECT_EQ(Race_ComputeRecordingIdentity(Game()), 0);
}

TEST_F(ActiveTrackTest, ItsSoundsLeaveTheGamesOwnAsTheyWere) {
    const FreshSpu spu;
    ASSERT_EQ(Disc_ValidateImage(TestDisc_Image().string(), true), DiscCheck::Valid);
    Cd_Init();
    ASSERT_EQ(Sound_StartUp("\\sounds\\kart.hwl;1"), 1);
    // A reference, so that the later checks see what was done to the table. The size is copied,
    // because it has to survive the replacement.
    const SoundSample& replaced = Sound_State().samples[0];
    const u16 before = replaced.size;
    const PackageHolder loud = TestPackage().addRaceSettings(5).add("sca", "track.sca", SmallSca()).build();
    ASSERT_TRUE(ActiveTrack_Set(loud, CustomTrackHost, ModeKind::TimeTrial, &refusal)) << refusal;
    CustomMusic_Begin(CustomTrackHost);
    EXPECT_TRUE(CustomMusic_LoadSong());
    EXPECT_NE(replaced.size, before);
    ActiveTrack_Clear();
    // The size is compared only after this second call, so the test does not ask that
    // ActiveTrack_Clear alone brings the old sample back.
    CustomMusic_Begin(CustomTrackHost);
    EXPECT_EQ(replaced.size, before);
}

TEST_F(ActiveTrackTest, IsRacedOverItsOwnLaps) {
    // Placement new puts a zeroed header and mesh into memory from AllocMem, so nothing here
    // deletes them. The lap count of 5 can then come only from the package.
    LevelHeader* const level = new (AllocMem(sizeof(LevelHeader))) LevelHeader{};
    level->mesh = new (AllocMem(sizeof(LevelMesh))) LevelMesh{};
    Game().level = level;
    ASSERT_TRUE(ActiveTrack_Set(package, CustomTrackHost, ModeKind::TimeTrial, &refusal)) << refusal;
    CustomLoad_OnLevelLoaded(CustomTrackHost);
    EXPECT_EQ(Game().lapCount, 5);
}

TEST_F(ActiveTrackTest, WithoutStartPositionsIsBegunAtTheFirstCheckpoint) {
    // As in a level file, a word with the number of bytes that follow stands before the header. It
    // therefore holds the size of the struct less its own four bytes.
    struct LoadedLevel {
        u32 length;
        LevelHeader header;
        LevelMesh mesh;
        Checkpoint points[2];
    };
    SmallLevel bare;
    // Zeros all start positions inside the payload and leaves the rest of the level valid, so the
    // package can still be set.
    std::fill_n(bare.payload.begin() + offsetof(LevelHeader, start), sizeof LevelHeader::start, u8(0));
    const PackageHolder bareTrack = TestPackage().add("lev", "original/track.lev", bare.file()).build();
    // The level in memory has zeroed start positions both times, so only the package differs. With
    // `package` the start stays at x = 0. With `bareTrack` it is taken from the first checkpoint,
    // at x = 700.
    for (const PackageHolder& track : {package, bareTrack}) {
        LoadedLevel& level = *new (AllocMem(sizeof(LoadedLevel))) LoadedLevel{
            sizeof(LoadedLevel) - sizeof(u32), {}, {}, {{{700, 20, 300}, 90, 1, 255, 1, 255}, {{900, 20, 300}, 40, 0, 255, 0, 255}}};
        level.header.mesh = &level.mesh;
        level.header.checkpoints = level.points;
        level.header.checkpointCount = std::size(level.points);
        Game().level = &level.header;
        ActiveTrack_Clear();
        ASSERT_TRUE(ActiveTrack_Set(track, CustomTrackHost, ModeKind::TimeTrial, &refusal)) << refusal;
        CustomLoad_OnLevelLoaded(CustomTrackHost);
        const StartPosition& start = level.header.start[0];
        EXPECT_EQ(start.position.x, track == bareTrack ? 700 : 0);
        EXPECT_EQ(start.angles.y, 0) << "the kart is turned by another quarter, and so looks at the second checkpoint";
    }
}

TEST_F(ActiveTrackTest, OnlyASeedsRelicRaceMayBeACheck) {
    Game().gameMode = GameMode::Relic;
    ASSERT_TRUE(ActiveTrack_Set(package, CustomTrackHost, ModeKind::RelicRace, &refusal)) << refusal;
    EXPECT_FALSE(Race_AllowsChecks());
    ActiveTrack_Clear();
    // Adds Adventure to the Relic flag that is already set. The second half thus differs from the
    // first in the mode as well as in the way the track is set.
    Game().gameMode |= GameMode::Adventure;
    ASSERT_TRUE(ActiveTrack_SetForSeed(package, CustomTrackHost, &refusal)) << refusal;
    EXPECT_TRUE(Race_AllowsChecks());
}

TEST_F(ActiveTrackTest, ASeedsTrackCountsAsOneOfTheGame) {
    // A seed's track has no kind of race of its own. ActiveTrack_IsActiveFor is therefore false
    // for Arcade, although the level's files are replaced all the same.
    ASSERT_TRUE(ActiveTrack_SetForSeed(package, CustomTrackHost, &refusal)) << refusal;
    EXPECT_EQ(ActiveTrack_ModeKind(), ModeKind::None);
    EXPECT_FALSE(ActiveTrack_IsActiveFor(CustomTrackHost, ModeKind::Arcade));
    EXPECT_TRUE(CustomTrack_AppliesToLevel(CustomTrackHost));
    EXPECT_TRUE(CustomTrack_LevelFile(8 * CustomTrackHost));
    EXPECT_TRUE(RestoredRequest_Get(CustomTrackHost));
    ActiveTrack_Clear();
    EXPECT_FALSE(RestoredRequest_Get(CustomTrackHost));
}

TEST_F(ActiveTrackTest, GetsMemoryBeforeTheModelsOfCustomRacers) {
    const ScratchFolder folder;
    const std::vector<u8> model = MadeRacer().files.model;
    std::ofstream(folder / "kart.mdl", std::ios::binary).write(reinterpret_cast<const char*>(model.data()), std::streamsize(model.size()));
    RacerEntry racer;
    racer.modelPath = folder / "kart.mdl";
    Racers_Table().push_back(racer);
    SmallLevel level;
    // The larger payload and the 2 MiB taken below leave little memory. The model still fits
    // without the track, which shows that the later failure comes from the track and not from the
    // model or the 2 MiB.
    level.payload.resize(4 << 20);
    AllocMem(2 << 20);
    EXPECT_TRUE(Racer_LoadRaceModel(Racers_Count() - 1));
    ASSERT_TRUE(ActiveTrack_Set(TestPackage().add("lev", "original/track.lev", level.file()).build(), CustomTrackHost, ModeKind::Arcade, &refusal)) << refusal;
    EXPECT_FALSE(Racer_LoadRaceModel(Racers_Count() - 1));
    // The table is shared with other tests, so the entry added above has to go again.
    Racers_Table().pop_back();
}
