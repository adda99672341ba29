/*
 * Checks when garages open and which of Zyrox's two races comes next, first from an adventure's
 * own rewards and then in seeds joined on the scripted server. The seeded tests change the seed
 * before joining and afterwards feed in checks and boss wins. The question is put again after
 * these steps because its answer can turn back: a check left only in the first race brings that
 * race up again.
 */
#include "ap/contract/plan_encounter.h"
#include "ap/runtime/goal.h"
#include "ap/runtime/seed_garages.h"
#include "core/ids/item.h"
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
    // The adventure and the totals are shared by the whole game, so the test empties both before
    // it starts and again at its end.
    adventure = {};
    Game().completion = {};
    const auto win = [&](int bit) { WordBits_Set(adventure.rewardBits, bit); };
    EXPECT_FALSE(ApDoor_IsKeyRequirementMet());
    for (int boss = 0; boss < 4; ++boss) win(RewardBit::HubBoss0 + boss);
    win(RewardBit::FinalBoss);
    // The totals do not follow the reward bits by themselves, so they are computed after the wins
    // and before the question. The relics won further down change the next race without new
    // totals.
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
    // The fruit check must belong to a single race. If another race gave it too, Zyrox's first
    // race would not have to come again.
    ASSERT_EQ(fruit->races.size(), 1u);
    join();
    const auto check = [](i64 location) {
        ApSession_SendCheck(location);
        ASSERT_TRUE(until([&] { return ApSession_IsLocationChecked(location); }));
    };
    // Leaves two checks open: the fruit of the first race and the Final Challenge's own. While the
    // latter is open the Final Challenge stays next, even after it was won. When only the fruit is
    // left the first race returns, and when that is gone too the Final Challenge is next again.
    for (const seed::Check& one : made.checks)
        if (one.location != fruit->location && one.location != Loc::boss(PlanEncounter::ZyroxFinal)) check(one.location);
    ASSERT_TRUE(until([] { return ApGoal_FinalOpen(); }));
    ApBoss_RecordWin(ApGoal_ZyroxBeaten);
    EXPECT_TRUE(ApRace_IsFinalNext());
    ApBoss_RecordWin(ApGoal_FinalBeaten);
    EXPECT_TRUE(ApRace_IsFinalNext()) << "its own check is left";
    check(Loc::boss(PlanEncounter::ZyroxFinal));
    EXPECT_FALSE(ApRace_IsFinalNext());
    check(fruit->location);
    EXPECT_TRUE(ApRace_IsFinalNext());
}

namespace {
class SkippedFirstRace : public SeededGame {  // a seed whose player may skip Zyrox's first race and has all items that the garage asks for
protected:
    void play(bool isFinalInLogic) {
        seat({.tracks = 5, .bosses = seed::Bosses{.zyroxGoal = 2, .zyroxOptional = true}, .podiumRungs = 31});
        // Replaces the Final Challenge's rule with a plain true or false, so the test alone
        // decides whether it is in logic. This must happen after seat has filled the slot and
        // before join.
        room.slot(1).data["win_logic"]["checks"][std::to_string(Loc::boss(PlanEncounter::ZyroxFinal))]["rule"] = isFinalInLogic;
        for (int colour = 0; colour < 5; ++colour) give(Items::id(Items::RedGem + colour));
        give(Items::id(Items::Key), 4);
        join();
        // The garage is open in both cases, so the two tests differ in logic alone.
        ASSERT_TRUE(ApGoal_FinalOpen());
    }
};
}  // namespace

TEST_F(SkippedFirstRace, GivesWayToTheFinalChallenge) {
    play(true);
    EXPECT_TRUE(ApRace_IsFinalNext());
}

// The first race may hold the very item that the Final Challenge needs.
TEST_F(SkippedFirstRace, IsOfferedWhileTheFinalChallengeIsOutOfLogic) {
    play(false);
    EXPECT_FALSE(ApRace_IsFinalNext());
    // With its check sent, the first race has nothing more to offer, so the Final Challenge comes
    // next although its rule is still false.
    ApSession_SendCheck(Loc::boss(PlanEncounter::Zyrox));
    EXPECT_TRUE(until(ApRace_IsFinalNext));
}
