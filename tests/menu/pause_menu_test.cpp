/*
 * Drives the pause menu in a running game: resuming must bring the sound back, and quitting must
 * save the hub being left. Rows are chosen by setting `currentRow` and calling the menu's own
 * handler, with no button presses.
 */
#include "menu/pause_menu.h"

#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "game/asks/menus.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "menu/menu.h"
#include "tests/support/running_game.h"

using namespace ids;

namespace {
class PauseMenu : public RunningGame {
protected:
    static void open() {
        // The menu refuses to open while the game isn't ready, so passes are run until it does, up
        // to a limit.
        for (int pass = 0; !PauseMenu_Open(); ++pass) ASSERT_TRUE(pass < MostPasses && Game_RunPass());
    }
    static void chooseRow(i32 row) {  // -1: goes back
        GameMenu& menu = *Globals().activeMenu;
        menu.currentRow = i16(row);
        menu.phase = 0;
        menu.onEvent(&menu);
    }
    static void choose(i32 text) {
        // The search has no end of its own, so the text must be in the active menu.
        i32 row = 0;
        while (Globals().activeMenu->rows[row].text != text) ++row;
        chooseRow(row);
    }
};
}  // namespace

TEST_F(PauseMenu, LetsTheGameBeHeardAgainAndSavesTheHubThatIsLeft) {
    constexpr u32 Slot = 1;
    Game().gameMode |= GameMode::Adventure;
    go(Level::DriftwoodShore);
    // Stores the first hub, so that finding the second one later proves a new save.
    ASSERT_TRUE(SlotsSave_StoreProfile(Slot));
    go(Level::SunkenVaults);
    open();
    EXPECT_TRUE(Globals().soundPaused);
    choose(Text::PauseResume);
    EXPECT_FALSE(Globals().soundPaused);

    WordBits_Set(Progress_Adventure().rewardBits, RewardBit::Trophy0);
    open();
    choose(Text::PauseQuit);
    chooseRow(-1);
    const GameMenu& pause = *Globals().activeMenu;
    EXPECT_EQ(pause.rows[pause.currentRow].text, Text::PauseQuit) << "where the player left it";
    choose(Text::PauseQuit);
    choose(ClientText::SaveAndQuit);
    EXPECT_EQ(g_savedGames->profile[Slot].hubLevel, Level::SunkenVaults);
    SlotsSave_PlayedProfile() = -1;
}
