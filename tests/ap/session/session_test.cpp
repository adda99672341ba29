// Tests the session with the scripted server, for example refusals, passwords, broken connections and received items.
#include "ap/contract/seed_state.h"
#include "core/digest.h"
#include "core/file_writer.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/ap/session/session_seat.h"
#include "tests/support/held_port.h"

using json = nlohmann::json;

// Checks what a joined session reports. The two waits after the join are needed because scouted
// items, the feed token and the data package may arrive later than the connection itself, and the
// names read below depend on them.
TEST_F(SessionRoom, JoinsAndTellsWhereItIs) {
    ScriptedServer server(room);
    Seat ann;
    EXPECT_EQ(ann.play(ApSession_GetConnectionStatus), ApStatus::None);
    ASSERT_TRUE(joined(ann, server, "ann"));
    ASSERT_TRUE(until([&] { return ann.play(ApSession_HasScoutInfo) && ann.play(ApSession_GetRoomFeedToken); }));
    ASSERT_TRUE(until([&] { return ann.session().line.client->dataPackageValid(); }));
    ann.play([&] {
        EXPECT_EQ(ApSession_GetConnectionStatus(), ApStatus::Connected);
        EXPECT_EQ(ApSession_GetRoomSeedName(), "seed-1");
        EXPECT_EQ(ApSession_GetDisplayAddress(), "127.0.0.1");
        EXPECT_EQ("ws://" + ApSession_GetServerAddress(), server.address());
        EXPECT_EQ(ApSession_GetSlotNumber(), 1);
        EXPECT_TRUE(ApSession_IsPlayerOnThisGame(2));
        EXPECT_FALSE(ApSession_IsPlayerOnThisGame(0));
        // The literal is split because a hex escape takes every hex digit that follows it: in one
        // piece, \x1Fann would read the a of ann as part of the number.
        EXPECT_EQ(*ApSession_GetRoomSlotHash(), Fnv1a64(Bytes_Of("seed-1\x1F"
                                                                 "ann")));
        EXPECT_EQ(ApSession_GetSlotLocationCount(), 8);
        EXPECT_EQ(ApSession_GetScoutedItem(101)->player, 2);
        EXPECT_EQ(ApSession_GetScoutedItemNames(101)->item, "Blue Fire");
        EXPECT_EQ(ApSession_GetScoutedItemNames(102)->item, "Unknown");
        EXPECT_EQ(ApSession_GetScoutedItemNames(101)->player, "ben");
    });
    // at(0) throws if no Connect was recorded, so the test fails here instead of comparing fields
    // of nothing.
    const json connect = room.commands("Connect").at(0);
    EXPECT_EQ(connect["items_handling"], 7);
    EXPECT_EQ(connect["tags"], json::array({"AP"}));
    EXPECT_EQ(connect["version"]["build"], 7);

    // A second session in the same slot must end up with the same token, so the token can't be
    // something that each session makes up for itself.
    const u64 token = *ann.play(ApSession_GetRoomFeedToken);
    Seat again;
    ASSERT_TRUE(joined(again, server, "ann"));
    ASSERT_TRUE(until([&] { return again.play(ApSession_GetRoomFeedToken).has_value(); }));
    EXPECT_EQ(*again.play(ApSession_GetRoomFeedToken), token);

    // Teardown must also forget the slot's locations: 101 had a scouted item above and is no
    // location of the slot any more.
    ann.play(ApSession_Teardown);
    EXPECT_EQ(ann.play(ApSession_GetConnectionStatus), ApStatus::None);
    EXPECT_FALSE(ann.play([] { return ApSession_IsSlotLocation(101); }));
}

// Here the program's own code reads and checks the seed, not `TestPlan`.
TEST_F(SessionRoom, JoinsAWholeSeedAndLeavesItsRulesBehind) {
    // Has to be set before the first join, because both the accepted and the refused join below go
    // through this plan.
    g_seedPlan = realPlan;
    const seed::Made made = seed::Make(seed::Smallest());
    ScriptedRoom whole;
    seed::Seat(whole, made, seed::Place(made));
    ScriptedServer server(whole);
    Seat player;
    ASSERT_TRUE(joined(player, server, "Player")) << player.play(ApSession_GetStatusText);
    EXPECT_TRUE(ContentPlan_IsBound());
    // Room and seed come from the same made, so the counts agree here. The last part of the test
    // breaks exactly this.
    EXPECT_EQ(player.play(ApSession_GetSlotLocationCount), int(made.locations().size()));
    player.play(ApSession_Teardown);
    EXPECT_FALSE(ContentPlan_IsSeedLoaded());

    // Takes one location away from the room but not from the seed, so the room is one short of the
    // plan and the same player is refused now.
    whole.slots[0].missing.erase(whole.slots[0].missing.begin());
    player.join(server.address(), "Player");
    ASSERT_TRUE(until([&] { return player.play(ApSession_GetConnectionStatus) == ApStatus::Failed; }));
    EXPECT_EQ(ContentPlan_GetRefusalText(), "room location count differs from content plan");
}

// For several kinds of rooms that this program can't play: checks the player's message and the log, and that the room gets no checks and no stored values.
TEST_F(SessionRoom, RefusesWhatItCannotPlay) {
    // The version in these options turns up in the expected messages as "GENERATED WITH 0.9.0".
    // The case with an empty object has no version to name and expects the text for an old world
    // instead.
    const json modern{{"vek_options", {{"world_version", "0.9.0"}}}, {"schema_version", 18}};
    // status is the whole text the player sees, reason is what the log puts in brackets after
    // "seed REFUSED". In three cases the status wraps the reason in a sentence about versions; for
    // the old world and for the guest both are the same text.
    const struct {
        const char* name;
        json slotData;
        void (*prepare)();
        const char *status, *reason;
    } cases[] = {
        {"the reader rejects the seed", modern, [] { g_testPlan.rejection = "bad options"; }, "GENERATED WITH 0.9.0. THIS BUILD IS 1.21.2. Reason: bad options",
         "bad options"},
        {"a seed without its plan", modern, [] { g_testPlan.isActive = false; },
         "GENERATED WITH 0.9.0. THIS BUILD IS 1.21.2. Reason: content_plan record is missing", "content_plan record is missing"},
        {"a seed of an old world", json::object(), [] { g_testPlan.isActive = false; }, "This room was made with v0.2.x. Play it on the v0.2.4 client.",
         "This room was made with v0.2.x. Play it on the v0.2.4 client."},
        {"other locations than the plan's", modern, [] { g_testPlan.isBound = false; },
         "GENERATED WITH 0.9.0. THIS BUILD IS 1.21.2. Reason: room locations differ from content plan", "room locations differ from content plan"},
        {"a guest with Keys and a race", modern,
         [] {
             g_testPlan.rules.guests[2] = {{7, 103}, 1};
         },
         "unlock_triggers[10].fallback_keys is set, but one of that guest's unlock wins exists in this room",
         "unlock_triggers[10].fallback_keys is set, but one of that guest's unlock wins exists in this room"},
    };
    ScriptedServer server(room);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Each case changes only one thing in the plan, so the change of the previous case has to
        // be undone first. Otherwise isActive, once false, would decide the later cases too.
        g_testPlan = {};
        c.prepare();
        {
            // The server already runs and uses the same room, hence the lock. Clearing received
            // keeps commands of earlier cases out of the check at the end of the loop.
            const std::lock_guard guard(room.lock);
            room.slots[0].data = c.slotData;
            room.received.clear();
        }
        Seat ann;
        // Each pass has its own Seat, so the list must be pointed at the new one before waiting.
        // The old pointer refers to an object that no longer exists.
        seats = {&ann};
        ann.join(server.address(), "ann");
        ASSERT_TRUE(until([&] { return ann.play(ApSession_GetConnectionStatus) == ApStatus::Failed; }));
        EXPECT_EQ(ann.play(ApSession_GetStatusText), c.status);
        EXPECT_EQ(ann.session().line.client, nullptr);
        EXPECT_NE(log().find(std::string("seed REFUSED (") + c.reason + ");"), std::string::npos);
        // A game may go on reporting checks after the refusal. This one must not reach the room,
        // which the loop over the commands proves.
        ann.play([] { ApSession_SendCheck(102); });
        // Looking for commands makes sense only when the connection is gone, because until then
        // one could still arrive.
        ASSERT_TRUE(until([&] { return server.connections() == 0; }));
        for (const char* command : {"Set", "SetNotify", "LocationScouts", "LocationChecks"}) EXPECT_TRUE(room.commands(command).empty()) << command;
    }
}

// Packets that follow the refused one in the same message must not join the room again.
TEST_F(SessionRoom, ARefusalIsFinal) {
    // A slot_data with the key "bad" gives a reading with a refusal, any other gives one with an
    // empty refusal.
    g_seedPlan.read = [](const json& slotData) {
        auto seed = std::make_shared<SeedReading>();
        seed->refusal = slotData.contains("bad") ? "bad seed" : "";
        return seed;
    };
    // Accepting a later seed would overwrite the refusal with an empty text, and a null seed
    // clears it as well. So a second packet that gets through would make the refusal disappear.
    g_seedPlan.apply = [](const std::shared_ptr<SeedReading>& seed) { g_testPlan.refusal = seed ? seed->refusal : ""; };
    ScriptedServer server(room);
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann"));
    json good{{"cmd", "Connected"}, {"team", 0}, {"slot", 1}, {"players", json::array()}, {"slot_data", json::object()}}, bad = good;
    bad["slot_data"]["bad"] = true;
    // Both packets travel in one array and thus in one message: first the one that is refused,
    // then one that would be accepted on its own.
    server.sendAll(json::array({bad, good}).dump());
    ASSERT_TRUE(until([&] { return server.connections() == 0; }));
    EXPECT_EQ(ann.play(ApSession_GetConnectionStatus), ApStatus::Failed);
    EXPECT_NE(ann.play(ApSession_GetStatusText), "");
}

// An attacker interrupts the connection and answers instead of the server. The player connects again. The password must not be sent without TLS, even after a
// new start of the program, until the player types an address with ws://.
TEST_F(SessionRoom, AServerThatSpokeTlsGetsNoPasswordWithoutIt) {
    room.password = "swordfish";
    const PeerCertificate own = PeerCertificate_Make();
    // Holds one port number for the whole test, so that the second server can appear under exactly
    // the address of the first.
    const HeldPort port;
    auto secure = std::make_unique<ScriptedServer>(room, port.number(), &own);
    const std::string address = secure->address("");
    // annsNextRun has a session of its own and stands for the program after a new start. What it
    // knows about the server can't come from ann's memory.
    Seat ann, annsNextRun;
    const auto join = [&](Seat& seat, const std::string& where) {
        seats = {&seat};
        seat.join(where, "ann", "swordfish");
        // Waits for either outcome, so that a failed join ends at GaveUp and not at the time
        // limit. The second look at the connection then tells the two apart.
        return until([&] { return seat.play(ApSession_IsSlotConnected) || seat.play(ApSession_GetConnectionStatus) == ApStatus::GaveUp; }) &&
               seat.play(ApSession_IsSlotConnected);
    };
    ASSERT_TRUE(join(ann, address));
    // The first server must be gone before the other one can listen on its port. The recorded
    // commands are cleared too, because the honest join sent a Connect that would spoil the check
    // below.
    secure.reset();
    room.received.clear();
    const ScriptedServer forger(room, port.number());
    EXPECT_FALSE(join(ann, address));
    // What the first session learned about the server has to be written out before the next run
    // can read it.
    ASSERT_TRUE(BackgroundWriter_WaitIdle(10'000));
    EXPECT_FALSE(join(annsNextRun, address));
    EXPECT_TRUE(room.commands("Connect").empty());
    EXPECT_NE(annsNextRun.play(ApSession_GetStatusText).find("write ws://"), std::string::npos);

    EXPECT_TRUE(join(annsNextRun, "ws://" + address));
    EXPECT_TRUE(join(annsNextRun, address));
}

TEST_F(SessionRoom, AServerWithoutTlsIsAskedForItOnceInARun) {
    const ScriptedServer server(room);
    Seat ann;
    seats = {&ann};
    // Counts the failed attempts in the log. Each search starts one character after the last hit,
    // and the loop ends when find returns npos.
    const auto failures = [&] {
        const std::string text = log();
        int count = 0;
        for (std::size_t at = 0; (at = text.find("connect attempt failed", at)) != text.npos; ++at) ++count;
        return count;
    };
    // The first join fails once before it connects, which gives one line in the log. The count
    // must still be 1 after the second and third join, so those go straight to the way that
    // worked.
    for (int i = 0; i < 3; ++i) {
        ann.join(server.address(""), "ann");
        ASSERT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
        EXPECT_EQ(failures(), 1);
    }
}

TEST_F(SessionRoom, TakesOnlyTheFirstWordOfAPastedAddress) {
    const ScriptedServer server(room);
    Seat ann;
    seats = {&ann};
    // Blanks in front are skipped and everything from the first blank after the address is
    // dropped. The line break and the Host line must not get into the request, or the handshake
    // would carry text from the clipboard.
    ann.join("  " + server.address() + "/ is our room\r\nHost: x", "ann");
    EXPECT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
}

TEST_F(SessionRoom, TextsOfTheRoomStayTextInTheLog) {
    ScriptedServer server(room);
    // The text tries to start a new log line and to send terminal commands. U+009B is a control
    // character as well, but takes two bytes in UTF-8.
    server.refuseWith("Full\n[AP NET] seed OK\x1B[2J \u009B31m");
    Seat ann;
    seats = {&ann};
    testing::internal::CaptureStderr();
    ann.join(server.address(), "ann");
    EXPECT_TRUE(until([&] { return ann.play(ApSession_GetConnectionStatus) == ApStatus::Failed; }));
    server.refuseWith("");
    ann.join(server.address(), "ann");
    EXPECT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
    // In the raw string C++ leaves the escapes alone. The JSON parser turns them into real control
    // characters, so they reach the session as a server would send them.
    server.sendAll(R"([{"cmd":"Bounced","tags":["DeathLink"],"data":{"source":"ben\n\u001b]0;x\u0007","cause":"wall\r\u001b[A"}}])");
    EXPECT_TRUE(until([&] { return ann.play(ApSession_PopDeathLink).has_value(); }));
    const std::string said = testing::internal::GetCapturedStderr();
    // Each byte of a control character becomes a blank. After "[2J" there are three: the blank
    // that was sent and two for the two bytes of U+009B.
    EXPECT_NE(said.find("slot refused: Full [AP NET] seed OK [2J   31m \n"), std::string::npos) << said;
    EXPECT_NE(said.find("deathlink received from 'ben  ]0;x ': wall  [A\n"), std::string::npos) << said;
    // Covers the whole output, not just the two lines above. The line feed is not in the set,
    // because it rightly ends each log line.
    EXPECT_EQ(said.find_first_of("\x1B\r\x07"), std::string::npos);
}

TEST_F(SessionRoom, TellsWhyTheServerRefusesAndKeepsThePasswordToItself) {
    room.password = "open sesame";
    ScriptedServer server(room);
    testing::internal::CaptureStderr();
    testing::internal::CaptureStdout();
    Seat ann;
    seats = {&ann};
    ann.join(server.address(), "ann", "swordfish");
    EXPECT_TRUE(until([&] { return ann.play(ApSession_GetConnectionStatus) == ApStatus::Failed; }));
    // The blank at the end belongs to the expected text: the status has one after the server's
    // error code.
    EXPECT_EQ(ann.play(ApSession_GetStatusText), "InvalidPassword ");
    ann.join(server.address(), "ann", "open sesame");
    EXPECT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
    // Joins all places where a password could show up: both output streams and the log file. One
    // wrong and one right password have been used by now.
    const std::string said = testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr() + log();
    EXPECT_NE(said.find("slot refused: InvalidPassword"), std::string::npos);
    // "sesame" is only the second word of the right password, so a password that is printed in
    // part is found too.
    for (const char* secret : {"swordfish", "sesame"}) EXPECT_EQ(said.find(secret), std::string::npos);
}

TEST_F(SessionRoom, JoinsTheSeedOfItsOwnSoloRoomOnly) {
    ScriptedServer server(room);
    Seat ann;
    seats = {&ann};
    ann.join(server.address(), "ann");
    ann.play([] { ApSession_SetSoloRoom("journal", "another seed"); });  // set after join(), which may clear the solo room
    // The session compares the seed name as soon as the room introduces itself. On a mismatch it
    // sends no Connect and goes on as Connecting, so it neither joins nor fails.
    ASSERT_TRUE(until([&] { return log().find("RoomInfo is for another seed") != std::string::npos; }));
    EXPECT_TRUE(room.commands("Connect").empty());
    EXPECT_EQ(ann.play(ApSession_GetConnectionStatus), ApStatus::Connecting);
}

TEST_F(SessionRoom, GivesUpBeforeTheFirstRoomButNeverAfterIt) {
    const HeldPort port;
    // This server is made only to learn an address and destroyed at once. The held port then gives
    // an address where nothing answers, and later the same address comes alive.
    auto server = std::make_unique<ScriptedServer>(room, port.number());
    const std::string address = server->address();
    server.reset();
    Seat ann;
    seats = {&ann};
    // Covers a valid address without a server and one that can't name a host at all. Both must end
    // in GaveUp with the client released.
    for (const std::string& dead : {address, std::string("ws://no host")}) {
        ann.join(dead, "ann");
        ASSERT_TRUE(until([&] { return ann.play(ApSession_GetConnectionStatus) == ApStatus::GaveUp; })) << dead;
        EXPECT_EQ(ann.session().line.client, nullptr);
    }
    server = std::make_unique<ScriptedServer>(room, port.number());
    ann.join(address, "ann");
    ASSERT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
    server.reset();
    // After a successful join the same loss gives Unreachable instead of GaveUp, since the session
    // goes on trying.
    ASSERT_TRUE(until([&] { return ann.play(ApSession_GetConnectionStatus) == ApStatus::Unreachable; }));
    // Remembers where the log ends now, so that the search below sees only what was written during
    // the 300 polls.
    const std::size_t told = log().size();
    int polls = 0;
    ASSERT_TRUE(until([&] { return ++polls > 300; }));
    EXPECT_EQ(ann.play(ApSession_GetConnectionStatus), ApStatus::Unreachable);
    EXPECT_EQ(log().find("still retrying", told), std::string::npos);  // the log says so only once, not after each failed attempt

    ann.play([] {  // the server is still down
        ApSession_SendCheck(104);
        send_goal();
    });
    // A check that was sent offline doesn't count as checked yet. That happens only after the
    // server is back, without a second call from the game.
    EXPECT_FALSE(ann.play([] { return ApSession_IsLocationChecked(104); }));
    server = std::make_unique<ScriptedServer>(room, port.number());
    EXPECT_TRUE(until([&] { return isChecked(104) && ann.play([] { return ApSession_IsLocationChecked(104); }); }));
    EXPECT_TRUE(until([&] { return room.commands("StatusUpdate").size() == 1; }));

    server.reset();
    room.storage.clear();  // an empty storage stands for a new room with the same seed
    // merge moves the checked locations back to the missing ones, so the new room starts without
    // any progress.
    room.slots[0].missing.merge(room.slots[0].checked);
    server = std::make_unique<ScriptedServer>(room, port.number());
    ann.join(address, "ann");
    ASSERT_TRUE(until([&] { return ann.play(ApSession_GetRoomFeedToken).has_value(); }));
    // The chat message serves as a marker: once it has come back, a goal that was sent before it
    // would have been recorded as well.
    ann.play([] { ApSession_Say("done"); });
    ASSERT_TRUE(until([&] { return ann.play(ApSession_GetMessageCount) > 0; }));
    // Still the one goal from the earlier room, so a goal that was reached there is not reported
    // to the new one.
    EXPECT_EQ(room.commands("StatusUpdate").size(), 1u);
}

TEST_F(SessionRoom, AServerThatRefusedAndIsGoneIsToldThreeTimes) {
    const HeldPort port;
    auto server = std::make_unique<ScriptedServer>(room, port.number());
    server->refuseWith("InvalidSlot");
    Seat ann;
    seats = {&ann};
    ann.join(server->address(), "ann");
    ASSERT_TRUE(until([&] { return ann.play(ApSession_GetConnectionStatus) == ApStatus::Failed; }));
    server.reset();
    // Counts the log lines about failed attempts. Searching from at + 1 moves past the last hit,
    // otherwise the same line would be found forever.
    const auto timesTold = [&] {
        int told = 0;
        const std::string text = log(), line = "connect attempt failed";
        for (std::size_t at = text.find(line); at != text.npos; at = text.find(line, at + 1)) ++told;
        return told;
    };
    ASSERT_TRUE(until([&] { return timesTold() >= 3; }));
    int polls = 0;
    // The result is of no interest here. The condition only counts 500 polls, enough time for a
    // fourth line to show up if there were one.
    until([&] { return ++polls > 500; });
    EXPECT_EQ(timesTold(), 3);
    EXPECT_EQ(ann.play(ApSession_GetStatusText), "InvalidSlot ") << "that is what the player has to know";

    // Nobody calls join again, so this connection shows that the session kept trying after it
    // stopped logging.
    server = std::make_unique<ScriptedServer>(room, port.number());
    ASSERT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
    server.reset();
    EXPECT_TRUE(until([&] { return ann.play(ApSession_GetConnectionStatus) == ApStatus::Unreachable; })) << "once joined, a lost line is told";
}

TEST_F(SessionRoom, AClosedGateKeepsItAway) {
    // A text from the gate closes it and becomes the status that the player reads.
    ApSession_SetConnectGate([]() -> const char* { return "Box Author Mode is on. Turn it off in Options > Authoring"; });
    Seat ann;
    ann.join("ws://127.0.0.1:1", "ann");
    // The gate is global, so it is removed right after the join and can't stop other tests.
    ApSession_SetConnectGate(nullptr);
    EXPECT_EQ(ann.play(ApSession_GetConnectionStatus), ApStatus::Failed);
    EXPECT_EQ(ann.play(ApSession_GetStatusText), "Box Author Mode is on. Turn it off in Options > Authoring");
    EXPECT_EQ(ann.session().line.client, nullptr);
}

// A game that remembers the last index applies each item once, however often the list is sent.
TEST_F(SessionRoom, HandsOutEachItemWithItsIndex) {
    // All 40 items are equal, so only the index can tell a new one from one that was sent again.
    room.slots[0].items = std::vector<ScriptedItem>(40, {1001, 101, 2, 1});
    ScriptedServer server(room);
    Seat ann;
    i64 last = -1;
    int applied = 0;
    const auto take = [&] {
        return ann.play([&] {
            const auto items = ApSession_TakeReceivedItems(32);
            // Applies an item only if its index is one above the last, which skips repeated items.
            // With last = 31, items 0 to 31 of a resent list are passed over and 32 is the next
            // one taken.
            for (const ReceivedItem& item : items)
                if (item.index == last + 1) last = item.index, ++applied;
            return items.size();
        });
    };
    ASSERT_TRUE(joined(ann, server, "ann"));
    ASSERT_TRUE(until([&] { return ann.session().items.waiting.size() == 40; }));
    EXPECT_EQ(take(), 32u);
    server.dropAll();
    ASSERT_TRUE(until([&] { return !ann.play(ApSession_IsSlotConnected); }));
    // Eight items were left before the line broke. A count of 40, not 48, shows that the resent
    // list replaces the rest instead of being added to it.
    ASSERT_TRUE(until([&] { return ann.session().items.waiting.size() == 40; }));
    // The three calls give 32, 8 and 0 items, and only the last 8 of these 40 are new to the game.
    EXPECT_EQ(take() + take() + take(), 40u);
    server.giveItem(1, {1002, 102, 0});
    ASSERT_TRUE(until([&] { return take() == 1; }));
    // 32 from the first call, 8 after the reconnect and the one given later.
    EXPECT_EQ(applied, 41);
    ASSERT_TRUE(until([&] { return ann.session().line.client->dataPackageValid(); }));
    ann.play([] {
        EXPECT_EQ(ApSession_GetReceivedItemNames(1001, 2)->item, "Blue Fire");
        EXPECT_EQ(ApSession_GetReceivedItemNames(1001, 2)->player, "ben");
        EXPECT_EQ(ApSession_GetReceivedItemNames(1001, 0)->player, "Server");
        EXPECT_EQ(ApSession_GetReceivedItemNames(5, 9)->player, "Unknown");
    });
}

// With the environment variable VEK_LONG_SESSION the connection breaks 500 times, otherwise 30 times.
TEST_F(SessionRoom, MissesNoCheckHoweverOftenTheLineDrops) {
    // Four checks for each break: 30 breaks make 120 locations, 500 make 2000.
    const int drops = std::getenv("VEK_LONG_SESSION") ? 500 : 30, checks = drops * 4;
    room.keepCommands = false;
    room.placed.clear();
    room.slots[0].missing.clear();
    for (int i = 1; i <= checks; ++i) {
        room.slots[0].missing.insert(i);
        room.placed[i] = {i, i, 2};
    }
    ScriptedServer server(room);
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann"));
    const auto report = [&](i64 location) { ann.play([&] { ApSession_SendCheck(location); }); };
    // Each pass reports four locations at different moments: before a poll, just before the break,
    // after the break but before the session has noticed it, and while it knows that it is
    // offline. The first pass uses locations 1 to 4, the second 5 to 8.
    for (int i = 1; i <= checks; i += 4) {
        report(i);
        ann.play(ApSession_Poll);
        report(i + 1);
        server.dropAll();
        report(i + 2);
        ASSERT_TRUE(until([&] { return !ann.play(ApSession_IsSlotConnected); }));
        report(i + 3);
        ASSERT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
    }
    // The room may know all checks before the session has heard so. Only when both lists are empty
    // is nothing left to send or to confirm.
    EXPECT_TRUE(until([&] { return ann.session().checks.unconfirmed.empty() && ann.session().checks.settled.empty(); }));
    const std::lock_guard guard(room.lock);
    EXPECT_EQ(room.slots[0].checked.size(), std::size_t(checks));
    EXPECT_TRUE(room.slots[0].missing.empty());
    // Looks at the first entry of the folder and expects it to be empty: with every check
    // confirmed, none may remain on disk for a later run.
    EXPECT_TRUE(std::filesystem::is_empty(std::filesystem::directory_iterator("ap-pending-checks")->path()));
}
