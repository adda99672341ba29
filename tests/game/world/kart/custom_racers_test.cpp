/*
 * Checks how entries of the custom racer table get to seats and stay there. A slot counts for a
 * driver only while it fits the seat's character and the game mode, and it follows its racer when
 * the table grows or shrinks. The later tests let the AI roster fill the opponents' seats and
 * compare what it chose from race to race. The table is filled with made-up racers through an
 * environment variable, so no racer has to be installed.
 */
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/race_entry.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/robot/ai_roster.h"
#include "menu/screens/roster.h"
#include "tests/support/fresh_game.h"
#include "tests/support/made_racer.h"
#include "tests/support/work_folder.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <set>
#include <vector>

using namespace ids;

namespace {
class Racers : public testing::Test {
protected:
    // The variable is set before the old table is forgotten, so that the next use builds it with
    // the made-up racers. Seats start without picks and with characters 0 to 7 in order.
    Racers() {
        setenv("VEK_DEV_FAKE_RACERS", "100", 1);
        Racers_Forget();
        std::fill(std::begin(Globals().racerPicks), std::end(Globals().racerPicks), -1);
        std::fill(std::begin(Race_EntryState().racerSeat), std::end(Race_EntryState().racerSeat), -1);
        for (i16 seat = 0; seat < 8; ++seat) Globals().characterIds[seat] = seat;
    }
    // Undone in the same order, or the made-up racers could show up in later tests.
    ~Racers() override {
        unsetenv("VEK_DEV_FAKE_RACERS");
        Racers_Forget();
        g_settings.aiRacers = 0;
    }
    FreshGame m_game;
};
}  // namespace

TEST_F(Racers, OutsideTheTableThereArePlainCharacters) {
    // A hundred were asked for, but the table stops at 64. That makes 63 the last valid slot and
    // 64 the first one outside.
    EXPECT_EQ(Racers_Count(), 64);
    for (const i32 slot : {-1, 64, 1000}) {
        EXPECT_EQ(Racer_BaseCharacter(slot), 0);
        EXPECT_EQ(Racer_StatsClass(slot), i32(CharacterTable[0].engine));
        EXPECT_TRUE(Racer_StandardFactor(slot));
        EXPECT_EQ(Racer_Name(slot), nullptr);
    }
}

TEST_F(Racers, StayAsTheyAreUntilTheNextChoice) {
    Racers_Table()[9].name = "RACED NOW";
    // Outdating only marks the table. Names stay readable for a running race until the selection
    // grid is built, and then slot 9 gets its usual name, counted from one.
    Racers_Outdate();
    EXPECT_STREQ(Racer_Name(9), "RACED NOW");
    RosterGrid grid;
    Roster_BuildCharacterGrid(grid, 1);
    EXPECT_STREQ(Racer_Name(9), "RACER 10");
}

TEST_F(Racers, ARacerDrivesOnlyAsItsOwnCharacter) {
    Game().playerCount = 1;
    Racer_SetPlayerPick(0, 8);  // racer 8 is made from character 0
    Racer_SetPlayerPick(1, 9);
    EXPECT_EQ(Racer_PlayerPick(1), 9);
    EXPECT_EQ(Kart_RacerSlotForDriver(0), 8);
    // The pick itself is still stored, but racer 8 no longer fits the character in the seat, so
    // the driver has no racer.
    Globals().characterIds[0] = 5;
    EXPECT_EQ(Kart_RacerSlotForDriver(0), -1);
    Racer_SetDriverSlot(3, 11);
    EXPECT_EQ(Kart_RacerSlotForDriver(3), 11);
    // The seat still has its slot, but in an adventure this opponent drives as a plain character.
    Game().gameMode = GameMode::Adventure;
    EXPECT_EQ(Kart_RacerSlotForDriver(3), -1);
}

TEST_F(Racers, AModelMayLieBehindALink) {
    const MadeRacer made;
    const WorkFolder game;
    WorkFolder::write("shared", {reinterpret_cast<const char*>(made.files.model.data()), made.files.model.size()});
    std::filesystem::create_symlink("shared", "kart.mdl");
    Racers_Table()[0].modelPath = "kart.mdl";
    EXPECT_TRUE(Racer_HasModel(0));
}

TEST_F(Racers, ARaceKeepsItsRacersWhoeverComesOrGoes) {
    Game().playerCount = 1;
    Racer_SetPlayerPick(0, 8);
    Racer_SetDriverSlot(3, 11);
    std::vector<RacerEntry>& table = Racers_Table();
    // A new first entry moves the others up by one: 8 becomes 9 and 11 becomes 12. Erasing entry 9
    // then takes seat 0's racer away and moves the other back to 11.
    table.insert(table.begin(), RacerEntry());
    EXPECT_EQ(Kart_RacerSlotForDriver(0), 9);
    EXPECT_EQ(Kart_RacerSlotForDriver(3), 12);
    table.erase(table.begin() + 9);
    EXPECT_EQ(Kart_RacerSlotForDriver(0), -1);
    EXPECT_EQ(Kart_RacerSlotForDriver(3), 11);
}

TEST_F(Racers, TheMaskFollowsTheRacer) {
    Racer_SetPlayerPick(0, 0);
    EXPECT_TRUE(Driver_HasHelperMask(0));
    Racers_Table()[0].maskSide = 0;
    EXPECT_FALSE(Driver_HasHelperMask(0));
}

TEST_F(Racers, TheRosterHasEverybodyOnce) {
    GameState& game = Game();
    game.gameMode = GameMode::Arcade;
    game.playerCount = 1;
    Globals().characterIds[0] = 2;
    g_settings.aiRacers = 1;
    ASSERT_TRUE(AiRoster_IsUsed());
    AiRoster_ForgetCup();
    AiRoster_SeatOpponents(nullptr, 1, 8);
    // A set drops duplicates, so eight members in eight seats mean that nobody drives twice, the
    // player's character 2 included. The seven queued loads are the opponents.
    const std::set<i16> seated(std::begin(Globals().characterIds), std::end(Globals().characterIds));
    EXPECT_EQ(seated, (std::set<i16>{0, 1, 2, 3, 4, 5, 6, 7}));
    EXPECT_EQ(LoadQueue_State().count, 7);

    game.demoMode = 1;
    EXPECT_FALSE(AiRoster_IsUsed());
}

TEST_F(Racers, ACupKeepsItsRoster) {
    Game().gameMode = GameMode::Arcade;
    Game().gameMode2 = GameMode2::ArcadeCup;
    g_settings.aiRacers = 1;
    ASSERT_TRUE(AiRoster_IsUsed());
    // The queue is emptied before each seating, because every call adds its opponents to it. With
    // new random numbers each time, an equal result has to come from a remembered roster.
    const auto seatedIn = [](i32 race) {
        Game().frameCount = 1000 * race;  // changes the random numbers
        LoadQueue_State() = {};
        AiRoster_SeatOpponents(nullptr, 1, 8);
        return std::vector<i16>(std::begin(Globals().characterIds), std::end(Globals().characterIds));
    };
    AiRoster_ForgetCup();
    const auto first = seatedIn(0);
    EXPECT_EQ(seatedIn(1), first);
    Game().cupId = 1;
    EXPECT_NE(seatedIn(2), first);

    g_settings.aiRacers = 2;
    std::vector<RacerEntry>& table = Racers_Table();
    // Marked as good by hand, since the made-up racers would otherwise have to pass a check of
    // their model files.
    for (RacerEntry& racer : table) racer.modelState = RacerEntry::ModelState::Good;
    // Compares names, not slots, since installing a racer shifts the slots. Seats without a racer
    // are left out.
    const auto namesIn = [&](i32 race) {
        seatedIn(race);
        std::vector<std::string> names;
        for (i32 seat = 1; seat < 8; ++seat)
            if (const char* const name = Racer_Name(Kart_RacerSlotForDriver(seat))) names.push_back(name);
        return names;
    };
    AiRoster_ForgetCup();
    const auto names = namesIn(3);
    EXPECT_FALSE(names.empty());
    table.insert(table.begin(), RacerEntry());
    EXPECT_EQ(namesIn(4), names) << "also when somebody was installed";
}
