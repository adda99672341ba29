/*
 * Takes the server away while a chat message is being typed, and checks that the draft is kept and
 * goes out once the connection is back.
 */
#include "menu/pages/chat_screen.h"

#include "core/ids/pad.h"
#include "core/text_input.h"
#include "menu/page.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/page_presses.h"
#include "tests/support/paper.h"

using namespace ids;

class Chat : public SeededGame {};

TEST_F(Chat, KeepsADraftThatCouldNotBeSentUntilTheLineIsBack) {
    const Paper paper;
    seat(seed::Smallest());
    join();
    ChatScreen_Open([] {});
    pressOnPage({PadBit::Cross});
    TextInput_InsertText("Good evening");
    // The port is read before the server goes, because the new one must listen where the session
    // will look for it.
    const int port = server->port();
    server.reset();
    ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
    pressOnPage({PadBit::Cross});
    EXPECT_FALSE(TextInput_IsActive());

    server.emplace(room, port);
    ASSERT_TRUE(until(ApSession_IsSlotConnected));
    // The first Cross opens the field with the draft in it, the second sends it.
    pressOnPage({PadBit::Cross, PadBit::Cross});
    ASSERT_TRUE(until([&] { return !room.commands("Say").empty(); }));
    EXPECT_EQ(room.commands("Say")[0]["text"], "Good evening");
    Pages_Leave();
}
