/*
 * Ends the program in several ways and starts it again to see which rewards have reached the card.
 * playOn stores one reward and then wins another that only the running game knows, and
 * Adventure_KeepAtEnd or Restart_Program has to decide about that one. Starting again reads the
 * profiles back into g_savedGames. Writing takes the card driver several steps, so
 * MemCard_FinishAll has to come before a start that should find the result.
 */
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/driver.h"
#include "menu/pages/program_restart.h"
#include "menu/unsaved_rewards.h"
#include "psx/memcard/card_files.h"
#include "tests/support/console_static.h"
#include "tests/support/fresh_game.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
constexpr u32 Slot = 1;
constexpr i32 Saved = RewardBit::Trophy0 + Level::MarlinBay, Won = RewardBit::HubBoss0;

void startProgram() {
    const FreshGame game(1, Level::SunkenVaults, GameMode::Adventure | GameMode::Hub);
    Game().overlayIndex = Overlay::Hub;
    Globals().pendingModeArg = Level::SunkenVaults;
    MemCard_Start();
    // The card is read bit by bit, and the tests rely on eight updates being enough for it.
    for (int frame = 0; frame < 8; ++frame) MemCard_Update();
}

void playOn() {  // saves the adventure, then wins another reward
    AdventureProfile& played = Progress_Adventure();
    played = {};
    // This isn't the hub that startProgram has set, so the hub in the saved game shows whether the
    // end has stored it anew.
    played.hubLevel = Level::DriftwoodShore;
    WordBits_Set(played.rewardBits, Saved);
    SlotsSave_StoreProfile(Slot);
    MemCard_FinishAll();
    // Set only when the store has finished, so that the save can't contain it.
    WordBits_Set(played.rewardBits, Won);
}

void winRace() {
    static Driver& player = Console_Static<Driver>();
    player = {};
    Game().drivers[0] = &player;
    Game().levelId = Level::DustbowlGorge;
    Game().gameMode = GameMode::Adventure | GameMode::RaceOver;
    // Takes Won back, so that the trophy of this race is the only reward left to keep. It isn't
    // set here: the end has to add it from the state of the race.
    Progress_Adventure().rewardBits[Won / 32] = 0;
}

class ClosedWindow : public testing::Test {
protected:
    // The room is shared by the whole program and would otherwise still be bound in the next test.
    ~ClosedWindow() override { SlotsSave_Room() = {}; }
    WorkFolder folder;
};
}  // namespace

TEST_F(ClosedWindow, KeepsWhatWasWonSinceTheLastSave) {
    // Nothing is stored where it could undo a decision or a save. After the quick state, for
    // example, memory lacks Saved, and storing it would take that reward off the card.
    const struct {
        const char* when;
        void (*happens)();
        i32 kept;  // new reward in the saved game; -1: none
        i32 hub;
    } cases[] = {
        {"in a hub", [] {}, Won, Level::SunkenVaults},
        {"over the results of a race", winRace, RewardBit::Trophy0 + Level::DustbowlGorge, Level::DriftwoodShore},
        {"on the way to the title: he was asked", [] { Globals().pendingModeArg = Level::MainMenu; }, -1, Level::DriftwoodShore},
        {"in another game", [] { Game().gameMode = GameMode::Arcade; }, -1, Level::DriftwoodShore},
        {"after a quick state from before the save", [] { Progress_Adventure().rewardBits[Saved / 32] = 0; }, -1, Level::DriftwoodShore},
        {"in a room", [] { SlotsSave_Room().boundProfile = Slot, SlotsSave_Room().record.kind = SaveRoomKind::Hosted; }, -1, Level::DriftwoodShore},
    };
    for (const auto& one : cases) {
        SlotsSave_Room() = {};
        startProgram();
        playOn();
        one.happens();
        Adventure_KeepAtEnd();
        MemCard_FinishAll();
        startProgram();
        const AdventureProfile& found = g_savedGames->profile[Slot];
        EXPECT_TRUE(WordBits_Has(found.rewardBits, Saved)) << one.when;
        // For -1 this looks for Won and expects not to find it.
        EXPECT_EQ(WordBits_Has(found.rewardBits, one.kept < 0 ? Won : one.kept), one.kept >= 0) << one.when;
        EXPECT_EQ(found.hubLevel, one.hub) << one.when;
    }
}

TEST_F(ClosedWindow, IsNotTheOnlyEndThatKeepsRewards) {
    startProgram();
    playOn();
    // Restart_Program has to finish the writing itself, as no MemCard_FinishAll follows here. A
    // start that succeeds wouldn't come back to do it.
    Restart_Program([] { return false; }, "");  // as if the program could not be started again
    startProgram();
    EXPECT_TRUE(WordBits_Has(g_savedGames->profile[Slot].rewardBits, Won));
}

// The adventures in the program's memory already have what the card has refused.
TEST_F(ClosedWindow, KeepsWhatAFailedSaveHasNot) {
    startProgram();
    playOn();
    EXPECT_TRUE(Adventure_HasUnsavedRewards(Game()));
    std::filesystem::rename("memcards", "away");
    // The link leads nowhere, so the store can begin but its writing fails. The real folder waits
    // under another name and is put back before the next try.
    std::filesystem::create_symlink("unplugged/memcards", "memcards");
    ASSERT_TRUE(SlotsSave_StoreProfile(Slot));
    MemCard_FinishAll();
    ASSERT_FALSE(Globals().saveStored);
    std::filesystem::remove("memcards");
    std::filesystem::rename("away", "memcards");
    EXPECT_TRUE(Adventure_HasUnsavedRewards(Game())) << "so the player is asked before leaving";
    Adventure_KeepAtEnd();
    MemCard_FinishAll();
    EXPECT_FALSE(Adventure_HasUnsavedRewards(Game()));
    startProgram();
    EXPECT_TRUE(WordBits_Has(g_savedGames->profile[Slot].rewardBits, Won));
}
