// Tests crates that are checks.
#include "ap/contract/seed.h"
#include "ap/runtime/race_entry.h"
#include "core/ids/archive.h"
#include "core/ids/location.h"
#include "core/ids/model.h"
#include "game/asks/crates.h"
#include "game/asks/level_entry.h"
#include "game/engine/driver.h"
#include "game/world/hazards/level_births.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/test_level.h"

#include <array>

using namespace ids;

extern const ApFeature ApCrateSanity;

namespace {
class CrateSanity : public SeededGame {
protected:
    static constexpr i32 Track = LevelOfApTrack[0], Pad = Track;

    // The counts go into the plan before the room is seated. The level's objects are born before
    // the race begins, and the frame comes last because it needs both to find the crates that are
    // checks.
    void race(std::array<int, 3> counts) {
        made = seed::Make({.tracks = 1, .crateSanity = 4});
        made.plan()["sanity"]["tracks"][0]["counts"] = counts;
        seed::Seat(room, made, seed::Place(made));
        join();
        GameState& game = Game();
        game.levelId = Track;
        game.level = TestLevel_Load(Archive::level(Track) + 1);
        Level_BirthInstances(game, game.level->instances, game.level->instanceCount);
        ASSERT_EQ(RaceEntry_Start(*ContentPlan_GetTrackRecord(Pad), 0), Track);
        RaceEntry_OnLevelRequest(Track);
        ApCrateSanity.raceLeft(game);
        ApCrateSanity.frame(game);
    }
    // Counts in the order the plan uses: weapon crates, fruit crates, single fruit. It loads the
    // same level as race(), so the numbers agree unless a test changes them.
    static std::array<int, 3> cratesOfTrack() {
        std::array<int, 3> counts{};
        const LevelHeader& level = *TestLevel_Load(Archive::level(Track) + 1);
        for (u32 i = 0; i < level.instanceCount; ++i) {
            const ModelRecord* const model = level.instances[i].model;
            if (!model) continue;
            counts[0] += model->id == Model::WeaponCrate;
            counts[1] += model->id == Model::FruitCrate;
            counts[2] += model->id == Model::QuennaFruit;
        }
        return counts;
    }
    // The level request and the crate list outlast a test, so both are cleared for the next one.
    void TearDown() override {
        RaceEntry_OnLevelRequest(Level::MainMenu);
        ApCrateSanity.raceLeft(Game());
    }
};
}  // namespace

TEST_F(CrateSanity, ABrokenCrateIsACheckAndLosesItsMark) {
    race(cratesOfTrack());
    ASSERT_EQ(ApSanity_CurrentEntries().size(), 4u);
    // A copy, because the list it comes from is emptied when the race is left.
    const SanityEntry entry = ApSanity_CurrentEntries().front();
    EXPECT_NE(ApSanity_MarkFor(entry.object), 0);
    Driver player{}, rival{};
    rival.driverId = 1;
    // A rival's hit comes first, to show that it neither sends the check nor uses up the crate for
    // the player.
    ApSanity_OnCrateBroken(entry.object, &rival);
    EXPECT_FALSE(ApSession_IsLocationChecked(entry.location));
    ApSanity_OnCrateBroken(entry.object, &player);
    EXPECT_TRUE(ApSession_IsLocationChecked(entry.location));
    // The mark is only looked at after another frame has run.
    ApCrateSanity.frame(Game());
    EXPECT_EQ(ApSanity_MarkFor(entry.object), 0);
    ApCrateSanity.raceLeft(Game());
    EXPECT_TRUE(ApSanity_CurrentEntries().empty()) << "other objects will lie there";
}

TEST_F(CrateSanity, AnotherNumberOfCratesTurnsItOff) {
    std::array<int, 3> counts = cratesOfTrack();
    // One weapon crate too many in the plan is enough to drop all entries, not just those for
    // weapon crates.
    ++counts[0];
    race(counts);
    EXPECT_TRUE(ApSanity_CurrentEntries().empty());
}
