/*
 * Plays through what happens between a save and its room when the line breaks, the room changes or
 * the save is altered. The `LostLine` tests run a scripted server on top of `room`, which holds
 * the slot data and logs each command, so a server can be dropped and started again without losing
 * the count. Buttons go to the open page through `pressOnPage`, and `until` waits for the session
 * to reach a state. Rooms, settings and the selected profile are globals, which is why the tests
 * put them back before they end.
 */
#include "menu/pages/room_dialog.h"

#include "ap/contract/admission.h"
#include "ap/contract/seed.h"
#include "ap/session/session.h"
#include "core/digest.h"
#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "menu/menu.h"
#include "menu/page.h"
#include "solo/save_connection.h"
#include "solo/save_room.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/page_presses.h"
#include "tests/support/paper.h"
#include "tests/support/work_folder.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace ids;

// An alias of the seeded game, so that these tests get a suite name of their own.
class LostLine : public SeededGame {};

TEST_F(LostLine, ConnectLeavesTheSeedThatIsPlayed) {
    const Paper paper;
    // The pause matters here: the seed must stay loaded through each attempt to connect, whatever
    // becomes of it.
    Game().gameMode = GameMode::Adventure | GameMode::Paused;
    seat(seed::Smallest());
    join();
    g_session.line.client->clock = [] {
        static u32 looks;
        return looks += 50;  // makes a wait of one second end after 20 calls
    };
    const auto connect = [] {
        // The attempt starts from a page, as it does for a player, so its own dialog lies above
        // "Below". The zeros are steps without a button.
        Pages_Begin(
            "test", [] { return Page{.title = "Below", .choose = [] { ApSession_ConnectFromMenu(0); }}; }, [] {});
        pressOnPage({PadBit::Cross, 0, 0});
    };
    connect();
    EXPECT_TRUE(ContentPlan_IsSeedLoaded()) << "the line may be dead without anybody knowing";
    ASSERT_TRUE(until(ApSession_IsSlotConnected));
    // One command came from `join` and one from `connect`.
    EXPECT_EQ(room.commands("Connect").size(), 2u);
    Pages_Leave();

    // The port is kept, so that the server can come back under the address that the session
    // already knows.
    const int port = server->port();
    server.reset();
    ASSERT_TRUE(until([] { return ApSession_GetConnectionStatus() == ApStatus::Unreachable; }));
    connect();
    EXPECT_TRUE(ContentPlan_IsSeedLoaded());
    server.emplace(room, port);
    EXPECT_TRUE(until(ApSession_IsSlotConnected)) << "by itself";
    // The attempt that `connect` began goes on while nobody answers. It gets through once the
    // server is back, so the room sees one more command and not two.
    EXPECT_EQ(room.commands("Connect").size(), 3u);
    Pages_Leave();

    server->refuseWith("InvalidPassword");
    server->dropAll();
    ASSERT_TRUE(until([] { return ApSession_GetConnectionStatus() == ApStatus::Failed; }));
    connect();
    ASSERT_TRUE(until([] { return ApSession_GetConnectionStatus() == ApStatus::Failed; })) << "it was asked again";
    EXPECT_TRUE(ContentPlan_IsSeedLoaded());
    server->refuseWith("");
    pressOnPage({0, PadBit::Cross});  // chooses "retry"
    EXPECT_TRUE(until(ApSession_IsSlotConnected));
    // Three more than before: the refused attempt after the drop, the one by `connect`, and the
    // retry.
    EXPECT_EQ(room.commands("Connect").size(), 6u);
    Pages_Leave();

    Game().gameMode = GameMode::Adventure;  // outside of a pause, the player can connect to another address
    // Both servers share `room`, so a connection to the second address raises the same count from
    // 6 to 7.
    ScriptedServer other(room);
    SaveRoom_Open("cards", other.address(), "Player");
    connect();
    EXPECT_TRUE(until([&] { return room.commands("Connect").size() == 7; }));
    Pages_Leave();
    SaveRoom_Open("");
}

// The room's seed becomes one that this program can't read. Later the room is no longer joined.
TEST_F(LostLine, ARoomThatCannotBePlayedIsAskedForAndNothingIsWonInVain) {
    const Paper paper;
    Game().gameMode = GameMode::Adventure | GameMode::Paused;
    seat(seed::Smallest());
    join();
    SaveRoom_Open("cards", server->address(), "Player");
    SlotsSave_Room().selectedProfile = 0;
    EXPECT_FALSE(RoomDialog_HasQuestion());

    // The hash is compared after the failure to show that the unreadable plan has not replaced the
    // one in play.
    const u64 identity = ContentPlan_GetRoomIdentityHash();
    // A copy of the good slot data, which is put back below to let the retry succeed.
    nlohmann::json sound = room.slot(1).data;
    room.slot(1).data["content_plan"] = 7;
    server->dropAll();
    ASSERT_TRUE(until(ApSession_IsLockedOut));
    EXPECT_EQ(ContentPlan_GetRoomIdentityHash(), identity);
    EXPECT_TRUE(RoomDialog_HasQuestion());
    RoomDialog_Ask([] {});
    ASSERT_TRUE(until(ApSession_IsLockedOut)) << "it was asked again";
    EXPECT_FALSE(RoomDialog_HasQuestion()) << "once is enough";
    room.slot(1).data = sound;
    pressOnPage({0, PadBit::Cross});  // chooses "retry"
    EXPECT_TRUE(until(ApSession_IsSlotConnected));
    Pages_Leave();

    // Without a session the room counts as missing, which raises a question again although the
    // last one was answered.
    ApSession_Teardown();
    EXPECT_TRUE(RoomDialog_HasQuestion());
    RoomDialog_Ask([] {});
    pressOnPage({0, PadBit::Cross});  // chooses "join"
    EXPECT_TRUE(until(ApSession_IsSlotConnected));
    EXPECT_FALSE(SaveConnection_IsRoomMissing());
    Pages_Leave();

    ApSession_Teardown();
    RoomDialog_Ask([] {});
    pressOnPage({0, PadBit::Triangle});
    EXPECT_TRUE(RoomDialog_HasQuestion()) << "that was no answer";
    RoomDialog_Ask([] {});
    // The second row declines to join. Unlike going back with Triangle, this is an answer, so the
    // question is gone.
    pressOnPage({0, PadBit::Down, PadBit::Cross});
    EXPECT_FALSE(RoomDialog_HasQuestion());
    Pages_Leave();
    // Connecting from the save anew forgets that answer. The teardown after it makes the room
    // missing once more, so the question must return.
    ApSession_ConnectFromSave(0);
    ApSession_Teardown();
    EXPECT_TRUE(RoomDialog_HasQuestion()) << "until the save is loaded again";
    SlotsSave_Room().selectedProfile = -1;
    SaveRoom_Open("");
}

TEST_F(LostLine, ProgressThatSomebodyElseMayHaveWrittenIsAskedFor) {
    const Paper paper;
    Game().gameMode = GameMode::Adventure;
    seat(seed::Smallest());
    server.emplace(room);
    SaveRoom_Open("cards", server->address(), "Player");
    // Any location will do that the room still lists as missing, since the test later watches it
    // become checked.
    const i64 waiting = *room.slot(1).missing.begin();
    // Each text has its length in front, so that two names can't run into each other. A seed
    // called "ABC" would give "3:ABC6:Player:0:1". The folder is named by the SHA-256 of this, and
    // the check is an empty file named by its location number.
    const std::string names = std::to_string(room.seed.size()) + ":" + room.seed + "6:Player:0:1";
    WorkFolder::write("ap-pending-checks/" + Sha256_Hex(Bytes_Of(names)) + "/" + std::to_string(waiting), "");
    Pages_Begin(
        "test", [] { return Page{.title = "Below", .choose = [] { ApSession_ConnectFromMenu(0); }}; }, [] {});
    pressOnPage({PadBit::Cross, 0, 0});
    ASSERT_TRUE(until(SaveConnection_IsReady));
    g_session.flags.bossesWon.isKnown = false;  // as on a slow line, where the list of beaten bosses comes late
    EXPECT_FALSE(SaveConnection_IsReady()) << "the question below would be skipped";
    g_session.flags.bossesWon.isKnown = true;
    // The file was written by the test and not by this session, so the check is held back until
    // the player decides.
    EXPECT_TRUE(ApSession_HasUnprovenProgress());
    // Two steps without a button: the question is open, and the check must not have been sent
    // meanwhile.
    pressOnPage({0, 0});
    EXPECT_FALSE(ApSession_IsLocationChecked(waiting));
    pressOnPage({PadBit::Down, PadBit::Cross, 0});  // chooses "send"
    EXPECT_TRUE(until([waiting] { return ApSession_IsLocationChecked(waiting); }));
    Pages_Leave();
    SaveRoom_Open("");
}

TEST_F(LostLine, ARoomThatHasMovedIsOfferedWhereItIsNow) {
    const Settings before = g_settings;
    seat(seed::Smallest());
    room.password = "secret";
    server.emplace(room);
    // The settings name another place than the save does. The connection below can only succeed if
    // the save's address is used.
    std::snprintf(g_settings.serverUri, sizeof g_settings.serverUri, "127.0.0.1:1");
    std::snprintf(g_settings.slot, sizeof g_settings.slot, "Player");
    SaveRoom_Open("cards", server->address(), "Player", "secret");
    ASSERT_EQ(ApSession_ConnectFromSave(0), SaveConnection::Started);
    ASSERT_TRUE(until(SaveConnection_IsReady));
    // Confirming copies the address and password of the save into the settings.
    EXPECT_TRUE(SaveConnection_Confirm(0));
    EXPECT_EQ(g_settings.serverUri, server->address());
    EXPECT_STREQ(g_settings.password, "secret");
    // Profile 1 has no room of its own, so the call must also end the session of profile 0.
    EXPECT_EQ(ApSession_ConnectFromSave(1), SaveConnection::NoRoom);
    EXPECT_EQ(ApSession_GetConnectionStatus(), ApStatus::None) << "nothing of this adventure reaches the other one's room";
    g_settings = before;
    SaveConnection_Leave();
    SaveRoom_Open("");
}

TEST_F(LostLine, ASaveThatChangedOutsideTheGameIsAskedAboutOnce) {
    seat(seed::Smallest());
    server.emplace(room);
    SaveRoom_Open("cards", server->address(), "Player");
    SaveRecord* const saves = new (AllocMem(sizeof(SaveRecord))) SaveRecord{};
    g_savedGames = saves;
    // Confirming stores what the save looks like, and the increment at the end of the pass alters
    // it. So pass 1 finds no change, and passes 2 and 3 each find the change made by the pass
    // before.
    for (const RoomChange change : {RoomChange::None, RoomChange::Save, RoomChange::Save}) {
        ASSERT_EQ(ApSession_ConnectFromSave(0), SaveConnection::Started);
        ASSERT_TRUE(until(SaveConnection_IsReady));
        EXPECT_EQ(SaveConnection_FindChange(0), change);
        EXPECT_TRUE(SaveConnection_Confirm(0));
        // A second look right after confirming finds nothing, so the player is asked once for each
        // change.
        EXPECT_EQ(SaveConnection_FindChange(0), RoomChange::None);
        ++saves->profile[0].hubLevel;
    }
    // The refusal comes before the drop, or the session could connect again by itself before the
    // check.
    server->refuseWith("closed");
    server->dropAll();
    ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
    EXPECT_TRUE(SaveConnection_Confirm(0)) << "the line breaks while the player is being asked";
    SaveRoomRecord stored;
    ASSERT_TRUE(SaveRoom_GetSlotRecord(0, &stored));
    EXPECT_EQ(stored.seed_name, room.seed) << "or another seed would be joined unasked later";
    g_savedGames = nullptr;
    SaveConnection_Leave();
    SaveRoom_Open("");
}

TEST(RoomDialog, ANewAdventureForgetsTheRoomThatWasChosenForAnother) {
    const WorkFolder folder;
    const Paper paper;
    SaveRoomRecord chosen{};
    chosen.kind = SaveRoomKind::Hosted;
    // The choice is made for the same profile number that the new adventure takes below, so an old
    // choice could slip in.
    SaveConnection_Choose(1, chosen);
    RoomDialog_Open(
        1, [](bool) {}, [] {});
    EXPECT_EQ(SlotsSave_Room().boundProfile, -1);
    Pages_Leave();
    SaveConnection_Leave();
}

TEST(RoomDialog, InsistsOnBringingBackTheOldSave) {
    const WorkFolder folder;
    const Paper paper;
    MemCardFlow_Start();
    Globals().memcardReady = 1;
    // The test makes no target for this link, so the old save can't be written through it and
    // restoring fails.
    std::filesystem::create_symlink("unplugged/memcards", "memcards");
    SlotsSave_Room().status = SlotsRoomStatus::RestoreFailed;
    // The callback captures nothing, so the flag has to be static. It is reset because a static
    // keeps its value when the test is repeated.
    static bool wasLeft;
    wasLeft = false;
    ASSERT_TRUE(RoomDialog_HasNews());
    RoomDialog_OpenNews([] { wasLeft = true; });
    // Triangle must not close the dialog, and Cross tries again and fails. The last Triangle shows
    // that a failed try opens no way out either.
    pressOnPage({PadBit::Triangle, PadBit::Cross, PadBit::Triangle});
    EXPECT_EQ(SlotsSave_Room().status, SlotsRoomStatus::RestoreFailed);
    EXPECT_FALSE(wasLeft);

    // This removes the link itself, so a real folder can be made in its place.
    std::filesystem::remove("memcards");
    pressOnPage({PadBit::Cross});
    EXPECT_EQ(SlotsSave_Room().status, SlotsRoomStatus::Refused);
    EXPECT_TRUE(std::filesystem::exists("memcards/slot0/BASCUS-90817-SLOTS"));
    pressOnPage({PadBit::Down, PadBit::Cross, 0});
    EXPECT_FALSE(RoomDialog_HasNews());
    EXPECT_TRUE(wasLeft);
}
