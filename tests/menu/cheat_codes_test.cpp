/*
 * Feeds button sequences to the cheat code step, through the first player's held and tapped
 * buttons, and checks which unlock bit, card action or game mode comes of them.
 */
#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "menu/cheat_codes.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

using namespace ids;

// Each button takes two steps, one with it down and one with `held` alone. Without the second
// step, Left, Left would look like one long press.
static void tap(std::initializer_list<u32> buttons, u32 held = PadBit::L1 | PadBit::R1) {
    for (const u32 button : buttons)
        for (const u32 tapped : {button, 0u}) {
            Globals().playerHeld[0] = held | tapped;
            Globals().playerTapped[0] = tapped;
            CheatCodes_Step();
        }
}

TEST(CheatCodes, OpenRacersAndSwitchCheatsOn) {
    using namespace PadBit;
    const FreshGame game;
    Progress_Records() = {};
    tap({Left, Left, Up, Down, Right, Triangle, Circle}, L1);
    EXPECT_EQ(Progress_Records().unlockBits[0], 0u) << "both are held";
    Globals().saveChecked = 1;
    Globals().memcardStage = CardStage::Ready;
    Globals().memcardAction = CardAction::None;
    tap({Cross, Left, Left, Up, Down, Right, Triangle, Circle});
    EXPECT_EQ(Progress_Records().unlockBits[0], 0x20u) << "whatever came before";
    EXPECT_EQ(Globals().memcardAction, CardAction::StoreSlots) << "unlocked for all time";
    // The unlock bit is left from the code before, so the last check shows that a mode cheat
    // unlocks nothing further.
    tap({Right, Right, Left, Left, Down, Circle, Up});
    EXPECT_EQ(Game().gameMode2, u32(GameMode2::CheatMaxQuenna));
    EXPECT_EQ(Progress_Records().unlockBits[0], 0x20u);
}
