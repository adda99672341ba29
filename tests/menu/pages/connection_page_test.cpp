/*
 * Fills in the connection page by button presses and inserted text, and reads the outcome from the
 * save room's records. Each test has its own work folder and begins with a server and a slot name
 * in the settings, which the page offers as first values. Fields are reached by counting presses
 * of Down and Up, so the tests depend on the order of the page's rows.
 */
#include "core/ids/pad.h"
#include "core/settings.h"
#include "core/text_input.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "menu/menu.h"
#include "menu/page.h"
#include "menu/pages/connection_page.h"
#include "solo/save_room.h"
#include "tests/support/page_presses.h"
#include "tests/support/paper.h"
#include "tests/support/work_folder.h"

#include <cstring>
#include <gtest/gtest.h>

using namespace ids;

namespace {
class ConnectionPage : public testing::Test {
protected:
    WorkFolder folder;
    Paper paper;
    // Copied before the constructor's body writes its own server and slot over the settings.
    Settings settings = g_settings;

    ConnectionPage() {
        SaveRoom_Open("cards");
        std::strcpy(g_settings.serverUri, "told:1");
        std::strcpy(g_settings.slot, "Ann");
        open();
    }
    ~ConnectionPage() {
        Pages_Leave();  // open pages would make a later test save the settings
        SaveRoom_Open("");
        g_settings = settings;
    }
    static void open() {
        Pages_Begin(
            "test", [] { return Page{.title = "Below", .choose = ConnectionPage_Open}; }, [] {});
        pressOnPage({PadBit::Cross});
    }
    // The first Cross opens the field and the second accepts it. The text goes behind what is
    // already there: `2` after `told:1` gives `told:12`.
    static void type(const char* text) {
        pressOnPage({PadBit::Cross});
        TextInput_InsertText(text);
        pressOnPage({PadBit::Cross});
    }
    static SaveRoomRecord at(u32 slot) {
        SaveRoomRecord room{};
        SaveRoom_GetSlotRecord(slot, &room);
        return room;
    }
};
}  // namespace

TEST_F(ConnectionPage, BeginsWithWhatTheSetUpWasToldAndKeepsWhatIsTyped) {
    EXPECT_EQ(at(0).kind, SaveRoomKind::None) << "nothing is bound before the player does something";
    pressOnPage({PadBit::Right, PadBit::Down, PadBit::Down});  // chooses the second save, then the field for its server
    type("2");
    pressOnPage({PadBit::Down, PadBit::Down});
    type("secret");
    EXPECT_EQ(at(0).kind, SaveRoomKind::None);
    EXPECT_STREQ(at(1).server, "told:12");
    EXPECT_STREQ(at(1).slot, "Ann");
    EXPECT_STREQ(at(1).password, "secret");
    EXPECT_EQ(SaveRoom_SummaryText(1), "Online: Ann, told:12");
    pressOnPage({PadBit::Up, PadBit::Up});
    // Behind `told:12` this would make `told:12other:50123`, but the pasted address has to replace
    // the old one. As the server is now another, the password typed for the first one is dropped.
    type("other:50123");
    EXPECT_STREQ(at(1).server, "other:50123") << "a whole address was pasted behind the old one";
    EXPECT_STREQ(at(1).password, "") << "a strange server hears nothing";
    ASSERT_TRUE(SaveRoom_SetShowServer(false));
    EXPECT_EQ(SaveRoom_SummaryText(1), "Online: Ann");
}

TEST_F(ConnectionPage, OnlyThePlayersNameTakesLettersThatTheFontLacks) {
    pressOnPage({PadBit::Down, PadBit::Down});
    // These two bytes are one letter in UTF-8. The server field must drop it whole and stay at
    // `told:1`, while the name below accepts such a letter.
    type("\xC3\xA4");
    pressOnPage({PadBit::Down});
    type(" J\xC3\xB6rg");
    EXPECT_STREQ(at(0).server, "told:1");
    EXPECT_STREQ(at(0).slot, "Ann J\xC3\xB6rg");
}

TEST_F(ConnectionPage, ClearsARoomOnlyWhenTheAnswerIsYes) {
    pressOnPage({PadBit::Down, PadBit::Down});
    // The changed server binds the first save to a room, so that there is something to clear.
    type("2");
    const auto toClearRow = {PadBit::Down, PadBit::Down, PadBit::Down, PadBit::Down};
    pressOnPage(toClearRow);
    // Cross asks and Triangle refuses, which must leave the room as it is. The cursor stays on the
    // row, so the next two presses ask again and confirm.
    pressOnPage({PadBit::Cross, PadBit::Triangle});
    EXPECT_EQ(at(0).kind, SaveRoomKind::Hosted);
    pressOnPage({PadBit::Cross, PadBit::Cross});
    EXPECT_EQ(at(0).kind, SaveRoomKind::None);
}
