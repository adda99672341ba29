#include "ap/contract/plan_encounter.h"
#include "ap/runtime/goal.h"
#include "ap/runtime/seed_garages.h"
#include "core/ids/location.h"
#include "core/ids/progress.h"
#include "core/word_bits.h"
#include "game/asks/seed_races.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "tests/ap/runtime/seeded_game.h"

using namespace ids;

TEST(SeedGarages, WithoutASeedZyroxAsksForTheKeysAndRelicsThatWereWon) {
    const FreshGame fresh;
    AdventureProfile& adventure = Progress_Adventure();
    adventure = {};
    Game().completion = {};
    const auto win = [&](int bit) { WordBits_Set(adventure.rewardBits, bit); };
    EXPECT_FALSE(ApDoor_IsKeyRequirementMet());
    for (int boss = 0; boss < 4; ++boss) win(RewardBit::HubBoss0 + boss);
    win(RewardBit::FinalBoss);
    Game().completion = Progress_ComputeTotals(adventure);
    EXPECT_TRUE(ApDoor_IsKeyRequirementMet());
    EXPECT_FALSE(ApRace_IsFinalNext()) << "his first race comes again";
    for (int track = 0; track < 18; ++track) win(RewardBit::Sapphire0 + track);
    EXPECT_TRUE(ApRace_IsFinalNext());
    adventure = {};
    Game().completion = {};
}

TEST_F(SeededGame, ASeedWithoutBossesKeepsAllGaragesShut) {
    seat(seed::Smallest());
    join();
    for (i32 garage = 0; garage < 5; ++garage) EXPECT_FALSE(ApCup_IsLegUnlocked(garage)) << garage;
    EXPECT_EQ(ApText_FinalRequirement(), "Zyrox's garage stays shut");
}

// With the Final Challenge on another track, what the player has missed in Zyrox's first race would be lost if that race never came again.
TEST_F(SeededGame, ZyroxRacesAgainForChecksThatOnlyHisFirstRaceGives) {
    seat({.tracks = 5, .bosses = seed::Bosses{.zyroxGoal = 1, .finalOnVortex = true}, .podiumRungs = 31, .quenna = 2, .laps = true});
    const auto fruit = std::ranges::find(made.checks, "Zyrox Outpost: Reach 10 Quenna", &seed::Check::name);
    ASSERT_NE(fruit, made.checks.end());
    ASSERT_EQ(fruit->races.size(), 1u);
    join();
    const auto check = [](i64 location) {
        ApSession_SendCheck(location);
        ASSERT_TRUE(until([&] { return ApSession_IsLocationChecked(location); }));
    };
    for (const seed::Check& one : made.checks)
        if (one.location != fruit->location && one.location != Loc::boss(PlanEncounter::ZyroxFinal)) check(one.location);
    ASSERT_TRUE(until([] { return ApGoal_FinalOpen(); }));
    ApBoss_RecordWin(ApGoal_ZyroxBeaten);
    EXPECT_TRUE(ApRace_IsFinalNext());
    ApBoss_RecordWin(ApGoal_FinalBeaten);
    EXPECT_FALSE(ApRace_IsFinalNext());
    check(fruit->location);
    EXPECT_TRUE(ApRace_IsFinalNext());
}
