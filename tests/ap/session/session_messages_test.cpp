// Tests messages for players: those of the room, chat, deaths, and why a seed can't be played.
#include "ap/session/slot_data_text.h"
#include "tests/ap/session/session_seat.h"

using json = nlohmann::json;

// Messages are numbered from 1, so the count is also the number of the newest one. The prefix
// "talk: " lets one string comparison check the `isTalk` flag along with the text. With no
// messages the result is empty.
static std::string lastMessage() {
    const SessionMessage* const last = ApSession_GetMessage(ApSession_GetMessageCount());
    return last ? (last->isTalk ? "talk: " : "") + last->text : "";
}

TEST_F(SessionRoom, MessagesReadWell) {
    // Ben plays another game, in which location 101 is "Deep well", while ann's game calls the
    // same number "First lap". The lines below come out right only if each name is looked up in
    // the game of the player given in that part.
    room.slots[1].game = "Other Game";
    room.packages["Other Game"] = {{"checksum", "sum"}, {"item_name_to_id", json::object()}, {"location_name_to_id", {{"Deep well", 101}}}};
    ScriptedServer server(room);
    Seat ann;
    ASSERT_TRUE(joined(ann, server, "ann"));
    // Names of items and locations come from the data packages, so nothing is sent before the
    // client has them.
    ASSERT_TRUE(until([&] { return ann.session().line.client->dataPackageValid(); }));
    const auto part = [](const char* type, const std::string& text, int player = 0) { return json{{"type", type}, {"text", text}, {"player", player}}; };
    // The 507 bytes and the "g" make 508, and the three dots bring the expected line to 511 bytes.
    // The prefix "talk: " comes from `lastMessage` and isn't part of that length.
    std::string longText(507, 'x');
    const struct {
        const char* type;
        json parts;
        std::string line;
    } cases[] = {
        {"Join",
         {part("text", "ben (Team #1) playing Velocity Edge Karts has joined. Client(0.6.7), [].")},
         "ben (Team #1) playing Velocity Edge Karts has joined. Client(0.6.7), []."},
        {"ItemSend",
         {part("player_id", "2"), part("text", " sent "), part("item_id", "1001", 1), part("text", " to "), part("player_id", "1"), part("text", " ("),
          part("location_id", "101", 2), part("text", ")")},
         "ben sent Blue Fire to ann (Deep well)"},
        {"Hint",
         {part("text", "[Hint]: "), part("player_id", "1"), part("text", "'s "), part("item_id", "1001", 1), part("text", " is at "),
          part("location_id", "101", 2), part("text", " in "), part("player_id", "2"), part("text", "'s World. "), part("hint_status", "(found)")},
         "talk: [Hint]: ann's Blue Fire is at Deep well in ben's World. (found)"},
        {"Chat", {part("player_id", "0"), part("text", ": "), part("item_id", "5", 1), part("player_id", "9")}, "talk: Server: UnknownUnknown"},
        {"Chat", {part("text", longText + "grün and more")}, "talk: " + longText + "g..."},
    };
    for (const auto& c : cases) {
        // The count is taken before sending, so the wait below ends only when a further message
        // has been added, and `lastMessage` can't return the line of the case before.
        const u32 before = ann.play(ApSession_GetMessageCount);
        server.sendAll(json::array({{{"cmd", "PrintJSON"}, {"type", c.type}, {"data", c.parts}}}).dump());
        ASSERT_TRUE(until([&] { return ann.play(ApSession_GetMessageCount) > before; })) << c.line;
        EXPECT_EQ(ann.play(lastMessage), c.line);
    }
    // "two" is no player's number, so this message must be left out
    server.sendAll(json::array({{{"cmd", "PrintJSON"}, {"data", {part("player_id", "two")}}}}).dump());
    for (int i = 0; i < 64; ++i) server.sendAll(json::array({{{"cmd", "PrintJSON"}, {"data", {part("text", std::to_string(i))}}}}).dump());
    // 5 messages from the cases and 64 numbered ones make 69. The count goes on rising even though
    // old messages are dropped.
    ASSERT_TRUE(until([&] { return ann.play(ApSession_GetMessageCount) == 69; }));
    ann.play([] {
        EXPECT_EQ(ApSession_GetMessage(0), nullptr);
        EXPECT_EQ(ApSession_GetMessage(5), nullptr);
        // Only the newest 64 messages are kept: 69 - 64 = 5, so number 6 is the oldest that can
        // still be read. That its text is "0" also shows that the message with "two" took no
        // number.
        EXPECT_EQ(ApSession_GetMessage(6)->text, "0");
        EXPECT_EQ(ApSession_GetMessage(70), nullptr);
    });

    const u32 generation = ann.play(ApSession_GetMessageLogGeneration);
    server.dropAll();
    // Without this wait the next one could end at once, because the session may not have noticed
    // the broken connection yet.
    ASSERT_TRUE(until([&] { return !ann.play(ApSession_IsSlotConnected); }));
    ASSERT_TRUE(until([&] { return ann.play(ApSession_IsSlotConnected); }));
    EXPECT_EQ(ann.play(ApSession_GetMessageLogGeneration), generation);  // after rejoining the same room its messages are kept
}

TEST_F(SessionRoom, ChatGoesOutAsItWasTyped) {
    ScriptedServer server(room);
    Seat ann, ben;
    ASSERT_TRUE(joined(ann, server, "ann"));
    ASSERT_TRUE(joined(ben, server, "ben"));
    for (const std::string& refused : {std::string(), std::string("   "), std::string(201, 'x')})
        EXPECT_FALSE(ann.play([&] { return ApSession_Say(refused); }));
    EXPECT_TRUE(ann.play([] { return ApSession_Say("!hint Blue Fire"); }));
    // Ben has a session of his own, so the text can reach his log only through the server. `until`
    // polls both seats, which lets ann's side send and ben's receive.
    ASSERT_TRUE(until([&] { return ben.play(lastMessage) == "talk: !hint Blue Fire"; }));
}

TEST_F(SessionRoom, ADeathGoesToTheOthersAndNeverComesBack) {
    ScriptedServer server(room);
    Seat ann, ben, same;
    ASSERT_TRUE(joined(ann, server, "ann"));
    ASSERT_TRUE(joined(same, server, "ann"));
    ASSERT_TRUE(joined(ben, server, "ben"));
    for (Seat* seat : {&ann, &ben, &same}) seat->play(deathlink_enable);
    // Each seat reports its change with one ConnectUpdate. The room must have all three before the
    // first death, or it might not pass that death on to ben.
    ASSERT_TRUE(until([&] { return room.commands("ConnectUpdate").size() == 3; }));
    ann.play([] { deathlink_send("fell off"); });
    ASSERT_TRUE(until([&] { return ben.session().deaths.waiting.size() == 1; }));
    const auto death = ben.play(ApSession_PopDeathLink);
    EXPECT_EQ(death->cause, "ann fell off");
    EXPECT_EQ(death->source, "ann");

    for (int i = 0; i < 12; ++i) ben.play([] { deathlink_send(""); });
    // Of ben's 12 deaths 11 wait and one is counted as dropped. Ann's own death, had it come back
    // to her or to the second client of her slot, would be a thirteenth. An empty text is sent as
    // "wiped out".
    ASSERT_TRUE(until([&] { return ann.session().deaths.dropped == 1 && same.session().deaths.dropped == 1; }));
    EXPECT_EQ(ann.session().deaths.waiting.size(), 11u);
    EXPECT_EQ(ann.play(ApSession_PopDeathLink)->cause, "ben wiped out");
    EXPECT_TRUE(ben.session().deaths.waiting.empty());

    ben.play(deathlink_disable);
    ASSERT_TRUE(until([&] { return room.commands("ConnectUpdate").size() == 4; }));
    ann.play([] { deathlink_send("crashed"); });
    server.sendAll(
        R"([{"cmd":"Bounced","tags":["Other"],"data":{}},{"cmd":"Bounced","tags":["DeathLink"],"data":5},{"cmd":"Bounced","tags":["DeathLink"],"data":{}}])");
    ASSERT_TRUE(until([&] { return !ben.session().deaths.waiting.empty(); }));
    // Ann's crash would have read "ann crashed", so the empty cause shows that it wasn't queued
    // first. A death whose data names no cause still counts, even sent directly to a seat that has
    // switched deaths off.
    EXPECT_EQ(ben.play(ApSession_PopDeathLink)->cause, "");
}

TEST(SlotDataText, NamesTheProgramThatCanPlay) {
    const json modern{{"world_version", "0.9.0"}};
    // A `content_plan` or the integer 18 as `schema_version` leads to the texts with both
    // versions, whereas 18.0 falls back to `build_version`. If the seed's version equals that of
    // this build, naming both would explain nothing, so the text is a general one.
    const std::pair<json, const char*> cases[] = {
        {{{"content_plan", 1}, {"vek_options", modern}}, "GENERATED WITH 0.9.0. THIS BUILD IS 1.21.2."},
        {{{"schema_version", 18}, {"vek_options", modern}}, "GENERATED WITH 0.9.0. THIS BUILD IS 1.21.2."},
        {{{"schema_version", 18.0}, {"vek_options", modern}, {"build_version", "0.2.4"}}, "VEK APWORLD VERSION MISMATCH. USE CLIENT 0.2.4."},
        {{{"content_plan", 1}, {"vek_options", {{"world_version", "0.10.0-preview.12345"}}}}, "ROOM BUILD 0.10.0-PREVIEW.12345. THIS BUILD IS 1.21.2."},
        {{{"content_plan", 1}, {"vek_options", {{"room_compatibility", 1}}}}, "GENERATED WITH UNKNOWN. THIS BUILD IS 1.21.2."},
        {{{"content_plan", 1}, {"vek_options", {{"world_version", "1.21.2"}}}}, "THIS SEED CAN'T BE PLAYED."},
        {{{"build_version", "0.2.4"}}, "VEK APWORLD VERSION MISMATCH. USE CLIENT 0.2.4."},
        {{{"build_version", "0.2.4-abcdefghijklmno"}}, "VEK APWORLD VERSION MISMATCH. ASK HOST FOR MATCHING CLIENT."},
        {nullptr, "VEK APWORLD VERSION MISMATCH. ASK HOST FOR MATCHING CLIENT."},
    };
    for (const auto& [slotData, text] : cases) EXPECT_EQ(SlotData_MismatchText(slotData, ""), text) << slotData;
    const std::string line = SlotData_DescribeMetadata({{"build_version", 7}, {"vek_options", modern}}, "abc");
    EXPECT_TRUE(line.ends_with("Metadata: {\"build_version\":7,\"datapackage_checksum\":\"abc\",\"vek_options.world_version\":\"0.9.0\"}\n")) << line;
    // Oversized values must not flood the log: the array is replaced by the name of its type, and
    // the string of 1000 characters must be shortened too, or the whole could not stay below 600.
    const std::string large = SlotData_DescribeMetadata({{"build_version", std::vector<int>(1000)}, {"schema_version", std::string(1000, 'x')}}, "");
    EXPECT_NE(large.find("\"build_version\":\"array\""), large.npos) << large;
    EXPECT_LT(large.size(), 600u);

    // The good versions are already in upper case and come back unchanged. A refused one gives an
    // empty string, for example "01.2.3" for its leading zero and "1.2.3-a..b" for the empty part
    // between its dots.
    for (const char* good : {"1.2.3", "0.4.10-RC.1", "1.2.3.4", "10.0.0-ALPHA-2"}) EXPECT_EQ(Version_Normalize(good, 31), good);
    for (const char* bad : {"", "1.2", "01.2.3", "1.2.3.", "1.2.3-", "1.2.3-a..b", "v1.2.3", "1.2.3+b"}) EXPECT_EQ(Version_Normalize(bad, 31), "") << bad;
}
