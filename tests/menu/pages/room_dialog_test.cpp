#include "menu/pages/room_dialog.h"

#include "core/ids/pad.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "menu/menu.h"
#include "tests/support/page_presses.h"
#include "tests/support/paper.h"
#include "tests/support/work_folder.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

using namespace ids;

TEST(RoomDialog, InsistsOnBringingBackTheOldSave) {
    const WorkFolder folder;
    const Paper paper;
    MemCardFlow_Start();
    Globals().memcardReady = 1;
    std::ofstream("memcards") << "no folder can be made here";
    SlotsSave_Room().status = SlotsRoomStatus::RestoreFailed;
    static bool wasLeft;
    wasLeft = false;
    ASSERT_TRUE(RoomDialog_HasNews());
    RoomDialog_OpenNews([] { wasLeft = true; });
    pressOnPage({PadBit::Triangle, PadBit::Cross, PadBit::Triangle});
    EXPECT_EQ(SlotsSave_Room().status, SlotsRoomStatus::RestoreFailed);
    EXPECT_FALSE(wasLeft);

    std::filesystem::remove("memcards");
    pressOnPage({PadBit::Cross});
    EXPECT_EQ(SlotsSave_Room().status, SlotsRoomStatus::Refused);
    EXPECT_TRUE(std::filesystem::exists("memcards/slot0/BASCUS-90817-SLOTS"));
    pressOnPage({PadBit::Down, PadBit::Cross, 0});
    EXPECT_FALSE(RoomDialog_HasNews());
    EXPECT_TRUE(wasLeft);
}
