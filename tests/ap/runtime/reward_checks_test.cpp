// Tests what the races of a seed bring, for example checks, boss wins and the goal.
#include "ap/content/box_model.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/check_codes.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/goal.h"
#include "ap/runtime/item_phrase.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/requirement_text.h"
#include "core/ids/character.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/model.h"
#include "core/ids/progress.h"
#include "game/asks/checks.h"
#include "game/asks/hub_doors.h"
#include "game/asks/level_entry.h"
#include "game/asks/seed_races.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/hub/hub_races.h"
#include "game/world/race/race_result.h"
#include "game/world/race/race_rewards.h"
#include "tests/ap/runtime/seeded_game.h"

#include <filesystem>
#include <utility>

// No game loop runs these two features here, so the tests call their hooks by hand: levelLoaded on
// one, frame on the other.
extern const ApFeature ApReceivedRewards, ApRewardChecks;
using namespace ids;

namespace {
// Adds a player to the joined seed who can finish races. A test sets the game mode and the boss or
// pad first, and then leaves the race; raising the driver's rank makes him lose it.
class SeedRewards : public SeededGame {
protected:
    SeedRewards() {
        // The base class is built first, so its level exists before this memory is asked for and
        // before Game() is written to.
        Driver* const driver = static_cast<Driver*>(AllocMem(sizeof(Driver)));
        std::memset(static_cast<void*>(driver), 0, sizeof(Driver));  // with rank 0 the player is in first place
        Game().drivers[0] = driver;
    }
    // Ends a race in two steps that must keep this order: the features hear the result, then the
    // player continues from the results. Rank counts from 0 and the reported place from 1, so rank
    // 1 is reported as place 2. The kind is Trophy even in the boss tests; what makes those boss
    // races is the mode flag and bossId in Game().
    static void leaveRace() {
        Features_OnRaceEnd({Game().levelId, Game().drivers[0]->rank + 1, RaceKind::Trophy});
        // A test may leave several races in the same Game(), and each has to begin as one that was
        // not left yet.
        Game().race.isLeft = 0;
        RaceResult_Continue(Game());
    }
    // Runs before the base destructor, so the race ends while the session is still up; the base
    // tears the session down first and requests a level only after that.
    ~SeedRewards() override { RaceEntry_OnLevelRequest(Level::MainMenu); }
};
}  // namespace

// Starts each gem cup from its pad and resolves the reward bit of that race to a location. It must
// be the pad's own winLocation, also where the cup stands on a pad that is not its usual one.
TEST_F(SeedRewards, AGemCupGivesItsOwnGemOnWhicheverPadItStands) {
    seat({.tracks = 0, .gemCups = 5});
    join();
    int moved = 0;
    for (const PlanPad& pad : ContentPlan_Get().pads) {
        if (!pad.gemPad) continue;
        const i32 level = RaceEntry_Start(pad, 0);
        ASSERT_GE(level, 0);
        // RaceReward_Bit is given only Game(), so the pad must be known from the race entry. That
        // is why the start and the level request come before the question, and why the hub is
        // requested before the next pad.
        RaceEntry_OnLevelRequest(level);
        Game().gameMode |= GameMode::Cup;
        EXPECT_EQ(ApLocation_ResolveId(RaceReward_Bit(Game())), pad.winLocation) << pad.displayName;
        moved += pad.physical != pad.gemPad;
        RaceEntry_OnLevelRequest(Level::DriftwoodShore);
    }
    // Guards the test itself: if all cups had stayed on their own pads, the loop would have passed
    // without trying a moved one.
    EXPECT_GT(moved, 0);
}

TEST_F(SeedRewards, TheTrophyHasItsCodeAlsoWhereTheVekChallengeComesFirst) {
    seat({.tracks = 3, .modes = seed::Trophy | seed::Vek, .vekFirst = true});
    join();
    for (const PlanPad& pad : ContentPlan_Get().pads) {
        // The code is built from the pad's number alone and no race is run. It must lead to
        // winLocation although the first win on such a pad comes from the Vek Challenge.
        if (pad.hasEntry) { EXPECT_EQ(ApLocation_ResolveId(CheckCode::PlanTrophy0 + pad.physical), pad.winLocation) << pad.displayName; }
    }
}

// A checked location and a beaten boss are two separate facts. Sending the check leaves the won
// bits alone, and the garage sign follows the bits.
TEST_F(SeedRewards, ABossIsBeatenAlsoWhenHisCheckWasCollected) {
    constexpr i32 Boss = i32(BossId::ScalySal);
    seat({.tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{.required = 4}});
    join();
    ApSession_SendCheck(Loc::boss(Boss));
    // The shift binds tighter than the &, so this reads the one bit of this boss as 0 or 1.
    EXPECT_EQ(ApSession_GetBossWonBits() >> Boss & 1, 0u);
    Game().gameMode |= GameMode::BossRace;
    Game().bossId = Boss;
    // Rank 1 is second place, so this race is lost and must change neither the bit nor the sign.
    Game().drivers[0]->rank = 1;
    leaveRace();
    EXPECT_EQ(ApSession_GetBossWonBits() >> Boss & 1, 0u) << "he was faster";
    EXPECT_FALSE(GarageSign_Find(Boss)->isDone) << "the goal asks for him";
    Game().drivers[0]->rank = 0;
    leaveRace();
    EXPECT_EQ(ApSession_GetBossWonBits() >> Boss & 1, 1u);
    EXPECT_TRUE(GarageSign_Find(Boss)->isDone);

    ASSERT_TRUE(ApSession_IsSlotLocation(Loc::boss(i32(BossId::Zyrox))));
    // Zyrox's check is used up before his race too, so the ending has to come although the win
    // brings no new check. The rank is still 0 from the race above.
    ApSession_SendCheck(Loc::boss(i32(BossId::Zyrox)));
    Game().bossId = i32(BossId::Zyrox);
    leaveRace();
    // Reads the word and sets it back to 0 in one step. Without the reset, the last expectation
    // would pass on the value left by the first win.
    EXPECT_EQ(std::exchange(Game().sceneWord, i16(0)), Model::HudSize) << "the ending comes";
    EXPECT_TRUE(WordBits_Has(Progress_Adventure().rewardBits, RewardBit::FinalBoss)) << "the ending and the save list ask for it";
    leaveRace();
    EXPECT_EQ(Game().sceneWord, Model::HudSize) << "and again when he is beaten again";
}

// A win must outlast a game that is closed on the results screen. It is therefore counted and
// written to disk when the race ends, while the check itself goes out later.
TEST_F(SeedRewards, ABeatenBossIsOnTheDiskWhileTheResultsStand) {
    constexpr i32 Boss = i32(BossId::ScalySal);
    seat({.tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{.required = 4}});
    join();
    Game().gameMode |= GameMode::BossRace;
    Game().bossId = Boss;
    // This is only the first half of leaving a race; the player has not continued yet.
    Features_OnRaceEnd({Game().levelId, 1, RaceKind::Boss});
    EXPECT_EQ(RaceReward_New(Game()).count, 1) << "the results show it";
    EXPECT_EQ(ApSession_GetBossWonBits() >> Boss & 1, 1u);
    int files = 0;
    // A waiting check is a file named after its location number, somewhere below this folder.
    // Exactly one may exist: 0 would mean a lost win, 2 the same win kept twice.
    for (const auto& entry : std::filesystem::recursive_directory_iterator("ap-pending-checks"))
        files += entry.path().filename() == std::to_string(Loc::boss(Boss));
    EXPECT_EQ(files, 1);
    // The bit and the file are there, but the check still waits. The next level load then sends
    // it.
    EXPECT_FALSE(ApSession_IsLocationChecked(Loc::boss(Boss)));
    ApRewardChecks.levelLoaded(Game());  // as when another level begins before the player has continued
    EXPECT_TRUE(ApSession_IsLocationChecked(Loc::boss(Boss)));
}

// A race belongs to the seed under which it was started. Here the room changes its seed while the
// player is on the track, and a win in that race may count neither for the new room nor for the
// save.
TEST_F(SeedRewards, ARaceOfTheLastSeedWinsNothingInTheNextOne) {
    constexpr i32 Boss = i32(BossId::ScalySal);
    seat({.tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{.required = 4}});
    join();
    RaceEntry_OnLevelRequest(Level::DustbowlGorge);
    room.seed = "another";
    // Breaking the connection makes the client come back and find the new seed name.
    server->dropAll();
    ASSERT_TRUE(until(ApSession_IsOtherSeedThere));
    EXPECT_TRUE(ContentPlan_IsBound()) << "he races on, and is asked";
    // Stands for the player's consent to the new seed. The wait needs all three conditions, since
    // the seed's name alone would not show that the slot and its items have arrived.
    ApSession_Reconnect(server->address(), "Player", "");
    ASSERT_TRUE(until([] { return ApSession_GetRoomSeedName() == "another" && ApSession_IsSlotConnected() && ApItems_AreComplete(); }));
    Game().gameMode |= GameMode::BossRace;
    Game().bossId = Boss;
    // The same win twice. On the first pass the race is still that of the old seed, so bit and
    // check stay 0; the level request at the end of the pass drops it, and the second win gives
    // both.
    for (const u32 isWon : {0, 1}) {
        leaveRace();
        EXPECT_EQ(ApSession_GetBossWonBits() >> Boss & 1, isWon);
        EXPECT_EQ(ApSession_IsLocationChecked(Loc::boss(Boss)), bool(isWon));
        EXPECT_FALSE(WordBits_Has(Progress_Adventure().rewardBits, RewardBit::HubBoss0 + Boss)) << "nor is it kept as won without a room";
        RaceEntry_OnLevelRequest(Level::MainMenu);  // leaves the race of the old seed; the next race belongs to the new one
    }
}

TEST_F(SeedRewards, TheGoalIsReachedWithTheLastOfItsBosses) {
    constexpr i32 Asked = 2;
    seat({.tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{.zyroxGoal = 0, .required = Asked}});
    // Items are given between seat and join: seat empties the item list, and join waits until the
    // list has arrived.
    for (int colour = 0; colour < ItemColours; ++colour) give(Items::id(Items::RedGem + colour), 5);
    join();
    ASSERT_TRUE(until(ApSession_GetRoomFeedToken));
    Game().gameMode |= GameMode::BossRace;
    // The goal is asked for before each win. With two bosses required it must be open after 0 and
    // after 1 win, and reached after the second.
    for (i32 beaten = 1; beaten <= Asked; ++beaten) {
        EXPECT_FALSE(ApGoal_IsReached()) << beaten;
        Game().bossId = beaten;
        leaveRace();
    }
    EXPECT_TRUE(ApGoal_IsReached());
}

// When another player finishes, the server may check locations that nobody has won.
TEST_F(SeedRewards, ACollectedFinalChallengeIsStillToBeWon) {
    constexpr i64 Final = Loc::boss(PlanEncounter::ZyroxFinal);
    seat({.tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{.zyroxGoal = PlanBosses::ZyroxBoth}});
    for (int colour = 0; colour < ItemColours; ++colour) give(Items::id(Items::RedGem + colour), 5);
    // Moves the location from missing to checked before the client joins, so the client sees it as
    // done from the start. The goal and the garage sign must still say that the challenge is not
    // won.
    ASSERT_TRUE(room.slot(1).missing.erase(Final));
    room.slot(1).checked.insert(Final);
    // Evaluates first, since no game loop does it between the steps of the test.
    const auto isReached = [] {
        ApGoal_Evaluate();
        return ApGoal_IsReached();
    };
    join();
    ASSERT_TRUE(until(ApSession_GetRoomFeedToken));
    EXPECT_FALSE(isReached());
    EXPECT_FALSE(GarageSign_Find(i32(BossId::Zyrox))->isDone);
    Game().gameMode |= GameMode::BossRace;
    Game().bossId = PlanEncounter::ZyroxFinal;
    Features_OnRaceEnd({Game().levelId, 1, RaceKind::Boss});
    EXPECT_TRUE(isReached());

    // Changes rooms and waits until it is known whether the bosses were won. Before that, an
    // unreached goal could simply mean that the answer had not come yet.
    const auto enter = [&](const std::string& seed, const auto& storage) {
        ApSession_Teardown();
        room.seed = seed;
        room.storage = storage;
        ApSession_Reconnect(server->address(), "Player", "");
        ASSERT_TRUE(until([] { return ApSession_IsSlotConnected() && ApItems_AreComplete() && ApSession_IsBossWonKnown(); }));
    };
    // The key carries the length of the seed's name before the name. For the seed "another", with
    // 7 letters, it would be vek_zyrox_final_won_v1:7:another:0:1.
    const std::string seed = room.seed, won = "vek_zyrox_final_won_v1:" + std::to_string(seed.size()) + ":" + seed + ":0:1";
    // The win must have reached the room's storage before the loop copies it; otherwise the second
    // pass would have nothing to find there.
    ASSERT_TRUE(until([&] { return room.storage.contains(won); }));
    // The win is remembered in the room's storage and in a local folder, and each pass removes one
    // of them. The first erases the key, so the folder must answer; the second deletes the folder,
    // so the storage must.
    for (const bool isOtherComputer : {false, true}) {
        auto storage = room.storage;
        if (!isOtherComputer) storage.erase(won);
        // A room of another seed, with empty storage, lies between. The remembered win must not
        // count there.
        enter("another", decltype(storage){});
        EXPECT_FALSE(isReached());
        if (isOtherComputer) std::filesystem::remove_all("ap-room-memory");
        enter(seed, storage);
        EXPECT_TRUE(until(isReached)) << (isOtherComputer ? "the room says so" : "the notes say so");
        // The client writes the win back, also after the key was erased. The second pass relies on
        // this, because it copies the storage with the key in it.
        ASSERT_TRUE(until([&] { return room.storage.contains(won); }));
    }
}

TEST_F(SeedRewards, ARelicRaceIsPerfectWithItsLastCrate) {
    constexpr i16 Crates = 12;
    seat({.tracks = 1, .modes = seed::EveryMode, .perfect = true});
    join();
    const auto& pads = ContentPlan_Get().pads;
    // Dereferencing the result needs a pad with an entry, which the one track of this seed
    // provides.
    const PlanPad& pad = *std::ranges::find_if(pads, [](const PlanPad& p) { return p.hasEntry; });
    RaceEntry_OnLevelRequest(RaceEntry_Start(pad, TrackMode::Relic));
    GameState& game = Game();
    game.levelId = pad.retailId;
    game.gameMode |= GameMode::Relic;
    game.race.timeCrateCount = Crates;
    // The race ends first with 11 and then with 12 of 12 crates, and only the second may send the
    // check. The + 0 turns Crates into an int like Crates - 1; an int beside an i16 would give the
    // list no single type.
    for (const i16 broken : {Crates - 1, Crates + 0}) {
        game.drivers[0]->cratesBroken = broken;
        Features_OnRaceEnd({game.levelId, 1, RaceKind::Relic});
        EXPECT_EQ(ApSession_IsLocationChecked(pad.perfectLocation), broken == Crates);
    }
}

// With the Vek Challenge first, a race in Token mode gives the pad's winLocation for first place
// alone: no letter is picked up in this test. The pad then shows its trophy as won.
TEST_F(SeedRewards, AVekChallengeThatComesFirstIsWonAsATrophyRaceByThePlace) {
    seat({.tracks = 1, .modes = seed::EveryMode, .vekFirst = true, .letters = 3});
    join();
    const auto& pads = ContentPlan_Get().pads;
    const PlanPad& pad = *std::ranges::find_if(pads, [](const PlanPad& p) { return p.hasEntry; });
    RaceEntry_OnLevelRequest(RaceEntry_Start(pad, TrackMode::Token));
    Game().gameMode2 |= GameMode2::TokenRace;
    Progress_Adventure().hubLevel = Level::DriftwoodShore;
    EXPECT_FALSE(SeedPad_Find(pad.physical)->isWon[std::size_t(HubRace::Trophy)]);
    Features_OnRaceEnd({Game().levelId, 1, RaceKind::Token});
    EXPECT_TRUE(ApSession_IsLocationChecked(pad.winLocation)) << "before he has pressed anything";
    EXPECT_EQ(std::ranges::count(ApCheck_RecentChecks(), pad.winLocation, &CheckNote::location), 1) << "the results show it";
    EXPECT_TRUE(SeedPad_Find(pad.physical)->isWon[std::size_t(HubRace::Trophy)]);
    leaveRace();
    EXPECT_EQ(Globals().pendingModeArg, Level::DriftwoodShore) << "the letters are still to come, and he can't take them yet";
    Game().gameMode2 &= ~GameMode2::TokenRace;
}

// A letter can be picked up only after it was received as an item. While letters are still to
// come, the challenge leads back to the hub; once all have come, a missed letter leads to the same
// level again.
TEST_F(SeedRewards, AChallengeWhoseLettersHaveNotComeNamesThemAndLeadsBackToTheHub) {
    seat({.tracks = 1, .modes = seed::EveryMode, .letters = 3});
    join();
    const PlanPad& pad = *std::ranges::find_if(ContentPlan_Get().pads, &PlanPad::hasEntry);
    // Sends an item over the running connection, unlike give, which the tests use to fill the list
    // before joining.
    const auto receive = [&](std::size_t letter) { server->giveItem(1, {.item = pad.letterItems[letter], .location = -1, .player = 1, .flags = 1}); };
    receive(0);
    // The text doubles as the sign of arrival: when it names only the last two letters, the first
    // has been taken in.
    ASSERT_TRUE(until([&] { return ApLogic_DescribeMissing(pad.vekLocation) == "NEEDS LETTERS E, K"; }));
    RaceEntry_OnLevelRequest(RaceEntry_Start(pad, TrackMode::Token));
    Game().gameMode2 |= GameMode2::TokenRace;
    Progress_Adventure().hubLevel = Level::DriftwoodShore;
    EXPECT_EQ(ApLetter_WhatIsMissing(1), "LETTERS E, K NOT RECEIVED YET");
    leaveRace();
    EXPECT_EQ(Globals().pendingModeArg, Level::DriftwoodShore);

    receive(1);
    receive(2);
    ASSERT_TRUE(until([&] { return ApLogic_DescribeMissing(pad.vekLocation).empty(); }));
    RaceEntry_OnLevelRequest(RaceEntry_Start(pad, TrackMode::Token));
    // The argument has one bit for each letter picked up, the lowest for the first. 5 = 4 + 1 is
    // the last and the first, so E is missed; 7 is all three, and nothing is named.
    EXPECT_EQ(ApLetter_WhatIsMissing(5), "LETTER E MISSED");
    leaveRace();
    EXPECT_EQ(Globals().pendingModeArg, Game().levelId) << "he may try again";
    EXPECT_EQ(ApLetter_WhatIsMissing(7), "");
    Game().gameMode2 &= ~GameMode2::TokenRace;
}

// The checks for ten fruit and for crates can be earned in the Trophy Race even after it was won.
TEST_F(SeedRewards, AWonRaceGivesSomethingUntilTheLastCheckOfItsRoad) {
    seat({.tracks = 1, .modes = seed::EveryMode, .podiumRungs = 31, .quenna = 2, .crateSanity = 2});
    join();
    const auto& pads = ContentPlan_Get().pads;
    const i32 number = std::ranges::find_if(pads, [](const PlanPad& pad) { return pad.hasEntry; })->physical;
    // Sends the checks of the given kinds and returns a copy of the pad's state. The checks add
    // up, so the second call continues from the first, while the earlier copy stays as it was.
    const auto has = [&](std::initializer_list<const char*> kinds) {
        for (const seed::Check& check : made.checks)
            if (std::ranges::count(kinds, check.kind)) ApSession_SendCheck(check.location);
        return *SeedPad_Find(number);
    };
    constexpr auto Trophy = std::size_t(HubRace::Trophy), Token = std::size_t(HubRace::Token), Relic = std::size_t(HubRace::Relic);
    const SeedPad won = has({"trophy", "podium", "vek", "letter"});
    EXPECT_TRUE(won.isWon[Trophy] && won.isWon[Token] && !won.isWon[Relic]);
    // isWon tells whether a race was won, gives whether it still has something to bring. Trophy
    // and Token are won but still give, because fruit and crate checks are left. After those are
    // sent, only the relic race gives, which was not won here.
    EXPECT_TRUE(won.gives[Trophy] && won.gives[Token] && won.gives[Relic]);
    const SeedPad left = has({"quenna", "weapon_crate"});
    EXPECT_TRUE(!left.gives[Trophy] && !left.gives[Token] && left.gives[Relic]);
}

TEST_F(SeedRewards, AreNamedOnThePodium) {
    seat({.tracks = 2, .modes = seed::Trophy});
    const i64 key = made.checks[0].location, gem = made.checks[1].location;
    room.placed[key].item = Items::id(Items::Key);
    room.placed[gem].item = Items::id(Items::RedGem);
    join();
    ASSERT_TRUE(until([] { return ApSession_HasScoutInfo(); }));
    // The key's text is there as soon as the scout information is. The gem's may still be empty
    // then, so the test waits for it before comparing.
    EXPECT_EQ(ApText_PodiumTextForLocation(key), "HAVE A KEY.");
    EXPECT_TRUE(until([&] { return ApText_PodiumTextForLocation(gem) != ""; })) << "the names of items come last";
    EXPECT_EQ(ApText_PodiumTextForLocation(gem), ApText_RewardTextForLocation(gem));
}

// The three wins hold a trap, a trophy and ten fruit, and the model over each pad must follow the
// item. The fruit falls back to the filler box.
TEST_F(SeedRewards, OverAPadTurnsNoTrophyWhereSomethingElseLies) {
    seat({.tracks = 3, .modes = seed::Trophy});
    room.slot(1).data["vek_options"].update({{"warp_pad_item_display", 1}});
    const auto boxOf = [](BoxColour colour) { return ApBox_PrepareModel(Game(), colour); };
    std::vector<i64> wins;
    for (const seed::Check& check : made.checks) wins.push_back(check.location);
    ASSERT_EQ(wins.size(), 3u);
    room.placed[wins[0]].item = Trap::item(Trap::NitroDrop), room.placed[wins[0]].flags = 4;
    room.placed[wins[1]].item = Items::id(Items::Trophy);
    room.placed[wins[2]].item = Items::id(Items::Quenna10), room.placed[wins[2]].flags = 0;
    // The record needs no content, because the test only compares the pointer that comes back.
    ModelRecord* const trophy = static_cast<ModelRecord*>(AllocMem(sizeof(ModelRecord)));
    Game().modelTable[Model::Trophy] = trophy;
    join();
    ASSERT_TRUE(until([] { return ApSession_HasScoutInfo(); }));
    // Finds the pad by its win location, so the test does not depend on checks and pads being in
    // the same order.
    const auto shownFor = [](i64 win) {
        const PlanPad& pad = *std::ranges::find_if(ContentPlan_Get().pads, [win](const PlanPad& p) { return p.hasEntry && p.winLocation == win; });
        return SeedPad_Prize(pad.physical, HubRace::Trophy).model;
    };
    EXPECT_EQ(shownFor(wins[0]), boxOf(BoxColour::Trap));
    EXPECT_EQ(shownFor(wins[1]), trophy);
    EXPECT_EQ(shownFor(wins[2]), boxOf(BoxColour::Filler)) << "this level has no fruit";
    Game().modelTable[Model::Trophy] = nullptr;
}

// A reward won without the room is taken out of the adventure while the room is joined, and is put
// back for the save. It must go back only into the adventure from which it was taken.
TEST_F(SeedRewards, WhatOneAdventureHasWonByItselfStaysOutOfTheNext) {
    seat(seed::Smallest());
    join();
    const auto holdsTrophy = [] { return Progress_Adventure().rewardBits[0] >> RewardBit::Trophy0 & 1; };
    Progress_Adventure().rewardBits[0] |= 1u << RewardBit::Trophy0;
    for (int i = 0; i < 60; ++i) ApReceivedRewards.frame(Game());
    EXPECT_FALSE(holdsTrophy()) << "the room has given none";
    ApCheck_GiveBackRewards(Progress_Adventure());
    EXPECT_TRUE(holdsTrophy()) << "its save keeps what was won without the room";

    SaveRecord* const slots = new (AllocMem(sizeof(SaveRecord))) SaveRecord{};
    slots->profile[1].character = 0;
    g_savedGames = slots;
    // Loading another profile replaces the adventure. Giving back after that must add nothing,
    // although the same call restored the trophy a moment ago.
    ASSERT_TRUE(SlotsSave_LoadProfile(1));
    ApCheck_GiveBackRewards(Progress_Adventure());
    EXPECT_FALSE(holdsTrophy());
    // The record belongs to this test, so the global pointer must not lead later tests to it.
    g_savedGames = nullptr;
}
