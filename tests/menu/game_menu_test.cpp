/*
 * Builds small menus, feeds them buttons one frame at a time and checks the result, the current
 * row and the events that they report. The fixture's menu has three rows, the middle one locked,
 * and each press goes through the globals before the menu reads it. The events gather in a static
 * list, which tells a refused press from a chosen row.
 */
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "game/engine/controller.h"
#include "menu/game_menu.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>
#include <vector>

using namespace ids;

namespace {
std::vector<i32> s_events;  // rows that `note` received; -1: the player went back
void note(GameMenu* menu) { s_events.push_back(menu->currentRow); }

void leadBack(GameMenu*) {  // builds the previous menu in the same record
    GameMenu_Build(MenuDepth::Top, {.onEvent = callback<note>}, std::vector<u16>{ClientText::Mods, ClientText::Travel})->currentRow = 1;
}

class GameMenus : public testing::Test {
protected:
    GameMenus() {
        // The list is static and outlives each test, so it has to be emptied before a menu can
        // report anything.
        s_events.clear();
        menu = GameMenu_Build(MenuDepth::Top, {.onEvent = callback<note>},
                              std::vector<u16>{ClientText::Mods, ClientText::Speed | MenuFlag::RowLocked, ClientText::Travel});
        press(menu, 0);  // in its first frame the menu takes no buttons
    }
    static i32 press(GameMenu* in, u32 buttons) {
        Globals().playerTapped[0] = Globals().tapped = buttons;
        return GameMenu_ProcessInput(in);
    }
    FreshLevel game;
    GameMenu* menu;
};
}  // namespace

TEST_F(GameMenus, LockedRowsRefuse) {
    press(menu, PadBit::Down);
    EXPECT_EQ(menu->currentRow, 1);
    EXPECT_EQ(press(menu, PadBit::Cross), MenuNothing);
    press(menu, PadBit::Down);
    EXPECT_EQ(press(menu, PadBit::Cross), MenuChosen);
    press(menu, PadBit::Down);
    EXPECT_EQ(menu->currentRow, 0) << "the list goes around";
    EXPECT_EQ(s_events, std::vector<i32>{2});
}

TEST_F(GameMenus, TheWayBackKeepsTheRow) {
    // Up from row 0 goes around to row 2. The row reads -1 only while the event runs, and
    // afterwards the menu has 2 again.
    press(menu, PadBit::Up);
    EXPECT_EQ(press(menu, PadBit::Triangle), MenuBack);
    EXPECT_EQ(menu->currentRow, 2);
    EXPECT_EQ(s_events, std::vector<i32>{-1});
    menu->flags |= MenuFlag::NoBack;
    EXPECT_EQ(press(menu, PadBit::Triangle), MenuNothing);
}

TEST_F(GameMenus, ASinglePlayerCanUseEveryPad) {
    GameGlobals& g = Globals();
    g.controllers = &Pad_Controllers();
    Pad_Controllers().pads[1].pressed = PadBit::Cross;
    for (const int players : {1, 2}) {
        Game().playerCount2 = u8(players);
        GameMenu_ReadPads();
        // The second pad's Cross counts for player 1 when he is alone (index 0), and for player 2
        // when there are two (index 1). The other index must stay empty.
        EXPECT_EQ(g.playerTapped[players - 1], PadBit::Cross);
        EXPECT_EQ(g.playerTapped[2 - players], 0u);
    }
}

TEST_F(GameMenus, TheButtonThatOpenedAMenuDoesNothingInIt) {
    GameMenu* const child = GameMenu_Build(MenuDepth::Child, {.onEvent = callback<note>}, std::vector<u16>{ClientText::Classic, ClientText::Cc200});
    GameMenu_OpenChild(menu, child);
    EXPECT_EQ(press(menu, PadBit::Cross), MenuNothing);
    // Down is handled before Cross, so the child reports row 1. The answer can't come from the
    // parent, whose row 1 is locked.
    EXPECT_EQ(press(menu, PadBit::Down | PadBit::Cross), MenuChosen) << "the menu below it answers";
    EXPECT_EQ(s_events, std::vector<i32>{1});
    GameMenu_CloseChild(child);
    EXPECT_EQ(menu->flags & (MenuFlag::Collapsed | MenuFlag::ChildOpen), 0u);
}

TEST_F(GameMenus, TheNextMenuInTheSameRecordIsAnother) {
    const auto build = [](MenuEvent onEvent) {
        return GameMenu_Build(MenuDepth::Top, {.onEvent = onEvent}, std::vector<u16>{ClientText::Mods, ClientText::Speed, ClientText::Travel});
    };
    // Going back runs `leadBack`, which builds a menu of two rows over this one and sets its row
    // to 1. The old menu's row 0 must not be put back over that, nor may its greyed rows remain.
    build(callback<leadBack>);
    GameMenu_SetGreyedRows(menu, 6);
    EXPECT_EQ(press(menu, PadBit::Triangle), MenuBack);
    EXPECT_EQ(menu->currentRow, 1);
    EXPECT_FALSE(Globals().greyedMenu);
}

TEST_F(GameMenus, StartClosesThePauseMenu) {
    menu->titleText = Text::PausedTitle;
    EXPECT_EQ(press(menu, PadBit::Square), MenuNothing);
    EXPECT_EQ(press(menu, PadBit::Start), MenuBack);
}
