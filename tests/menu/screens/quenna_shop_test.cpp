/*
 * Opens the shop in a fresh game without a seed and sends its menu one event by hand, which must
 * call the given callback exactly once.
 */
#include "game/engine/game_globals.h"
#include "menu/menu.h"
#include "menu/menu_screens.h"
#include "menu/screens/quenna_shop.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

static int s_left;
static void noteLeft() { ++s_left; }

TEST(QuennaShop, ClosesWhenItsRoomHasGone) {
    const FreshGame game;
    QuennaShop_Open(callback<noteLeft>);
    ASSERT_TRUE(Globals().activeMenu);
    Globals().activeMenu->onEvent(Globals().activeMenu);
    EXPECT_EQ(s_left, 1) << "there is no seed";
}
