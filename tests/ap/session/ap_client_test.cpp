// Tests the protocol client with the scripted server.
#include "ap/session/ap_client.h"
#include "ap/session/ap_storage_operation.h"
#include "ap/session/data_package.h"
#include "ap/session/ws.h"
#include "tests/ap/session/fast_clock.h"
#include "tests/ap/session/scripted_server.h"
#include "tests/support/held_port.h"
#include "tests/support/places.h"
#include "tests/support/wait.h"
#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>

using json = nlohmann::json;
using State = APClient::State;
using Step = APClient::DataStorageOperation;

namespace {

// Finds nothing and keeps nothing, so a client with this store has to ask the server for its names
// each time.
struct NoStore final : APDataPackageStore {
    bool load(const std::string&, const std::string&, json&) override { return false; }
    bool save(const std::string&, const json&) override { return true; }
};

json packageOf(const char* checksum, json items, json locations) {
    return {{"checksum", checksum}, {"version", 0}, {"item_name_to_id", std::move(items)}, {"location_name_to_id", std::move(locations)}};
}

// A client whose handlers record what they get.
struct Player {
    std::string name;
    std::vector<std::string> log;
    std::vector<APClient::NetworkItem> items, scouted;
    std::map<std::string, json> retrieved;
    std::map<std::string, json> stored;  // last value of each key, as the server sent it in a SetReply
    json slotData;
    // Declared last and thus destroyed first, so the handlers, which write to the members above,
    // can't run after those are gone. The handlers hold `this`, so a Player must stay where it was
    // made.
    APClient client;

    Player(std::string slotName, const std::string& uri, std::shared_ptr<APDataPackageStore> store = std::make_shared<NoStore>())
        : name(std::move(slotName)), client("uuid", "Velocity Edge Karts", uri, "", std::move(store)) {
        // The client's waits run on the tests' clock, so that reconnecting and timeouts don't take
        // their real time.
        client.clock = FastClock;
        client.set_socket_connected_handler([this] { log.push_back("socket"); });
        client.set_socket_disconnected_handler([this] { log.push_back("lost"); });
        client.set_socket_error_handler([this](const std::string&) { log.push_back("error"); });
        // Logs in as soon as a room has introduced itself. This also happens after each reconnect,
        // so the tests don't have to log in again.
        client.set_room_info_handler([this] {
            log.push_back("room " + client.seedName());
            client.ConnectSlot(name, "", 7, {"AP"}, {0, 6, 7});
        });
        client.set_slot_connected_handler([this](const json& data, const auto&) {
            log.push_back("slot");
            slotData = data;
        });
        client.set_slot_refused_handler([this](const APClient::Texts& errors) { log.push_back("refused " + (errors.empty() ? "" : errors[0])); });
        client.set_location_checked_handler([this](const APClient::Ids& ids) { log.push_back("checked " + json(ids).dump()); });
        client.set_room_update_handler([this] { log.push_back("update"); });
        client.set_items_received_handler([this](const std::vector<APClient::NetworkItem>& list) {
            log.push_back("items " + std::to_string(list.size()));
            items.insert(items.end(), list.begin(), list.end());
        });
        client.set_location_info_handler([this](const std::vector<APClient::NetworkItem>& list) { scouted = list; });
        client.set_print_json_handler([this](const APClient::PrintJSONArgs& args) { log.push_back(args.type + " " + args.data.at(0).text); });
        client.set_bounced_handler([this](const json& packet) { log.push_back("bounced " + packet["data"].dump()); });
        client.set_retrieved_handler([this](const json& values) { retrieved = values.get<std::map<std::string, json>>(); });
        client.set_set_reply_handler([this](const std::string& key, const json& value, const json&) { stored[key] = value; });
        client.set_data_package_changed_handler([this] { log.push_back("names"); });
    }

    // Compares whole lines, so a test must give the text exactly as the handler wrote it, for
    // example "checked [101]" with the list as JSON.
    bool saw(const std::string& line) const { return std::find(log.begin(), log.end(), line) != log.end(); }
};

// One room stands behind all servers of a test, and it keeps its state when a server is replaced.
// The clients do their work in poll(), so a player has to be in `players` to get anything; join()
// puts it there, and until() polls them all.
class Client : public testing::Test {
protected:
    ScriptedRoom room;
    std::vector<Player*> players;  // every player whose client is polled

    void SetUp() override {
        room.slots = {{1, "ann"}, {2, "ben"}};
        room.slots[0].missing = {101, 102, 103};
        room.slots[0].data = {{"goal", 3}};
        // The values are item, location, player and flags: location 101 holds item 7 for ben with
        // flag 1, while 102 and 103 hold ann's own items 8 and 9.
        room.placed = {{101, {7, 101, 2, 1}}, {102, {8, 102, 1}}, {103, {9, 103, 1}}};
        for (const char* game : {"Archipelago", "Velocity Edge Karts"}) room.packages[game] = packageOf("sum", json::object(), json::object());
    }

    template <class Done> bool until(Done done) {
        return Wait_Until([&] {
            for (Player* player : players) player->client.poll();
            return done();
        });
    }
    // Keeps only a pointer, so the player must live as long as until() is used with it.
    bool join(Player& player) {
        players.push_back(&player);
        return until([&] { return player.client.state() == State::SLOT_CONNECTED; });
    }
};

}  // namespace

TEST(ClientAddress, GetsSchemeAndPort) {
    const auto store = std::make_shared<NoStore>();
    const std::pair<const char*, const char*> cases[] = {
        {"localhost", "wss://localhost:38281"}, {"ws://host", "ws://host:38281"},     {"host/room", "wss://host:38281/room"},
        {"host:1234", "wss://host:1234"},       {"host:1234/x", "wss://host:1234/x"}, {"ws://host/a:b", "ws://host:38281/a:b"},
        {"[::1]", "wss://[::1]:38281"},         {"ws://[::1]:5/x", "ws://[::1]:5/x"}, {"", ""}};
    for (const auto& [given, made] : cases) EXPECT_EQ(APClient("", "", given, "", store).uri(), made);
}

TEST_F(Client, PlaysARoom) {
    ScriptedServer server(room);
    Player ann("ann", server.address()), ben("ben", server.address());
    EXPECT_TRUE(ann.client.LocationChecks({103, 102, 102}));  // stored until the slot is joined
    EXPECT_FALSE(ann.client.StatusUpdate(30));
    ASSERT_TRUE(join(ann));
    ASSERT_TRUE(join(ben));
    EXPECT_EQ(ann.slotData, json({{"goal", 3}}));
    EXPECT_EQ(ann.client.players().size(), 2u);
    EXPECT_EQ(ann.client.get_player_game(2), "Velocity Edge Karts");
    EXPECT_EQ(ann.client.get_player_game(0), "Archipelago");
    ASSERT_TRUE(until([&] { return ann.items.size() == 2; }));
    // The checks are a set, so the location that was given twice is sent once and the list arrives
    // in order.
    EXPECT_EQ(room.commands("LocationChecks")[0]["locations"], json({102, 103}));
    EXPECT_EQ(ann.items[1].item, 9);
    EXPECT_EQ(ann.items[1].index, 1);

    // From here on a check stays among the missing ones until the server confirms it, which the
    // line after the next relies on.
    ann.client.setChecksAwaitServer(true);
    ann.client.LocationChecks({101});
    EXPECT_TRUE(ann.client.missingLocations().contains(101));
    ASSERT_TRUE(until([&] { return ann.saw("checked [101]") && ben.items.size() == 1; }));
    EXPECT_TRUE(ann.client.missingLocations().empty());
    // The flag comes from the room's placement of location 101 and must survive the way to the
    // other player.
    EXPECT_EQ(ben.items[0].flags, 1u);

    ann.client.LocationScouts({102}, 2);
    ann.client.Say("hello");
    // Each value has a bool before it that says whether to send it. Here only the tags are sent,
    // and without the DeathLink tag ann wouldn't get her own Bounce back.
    ann.client.ConnectUpdate(false, 0, true, {"AP", "DeathLink"});
    ann.client.Bounce({{"cause", "wall"}}, {}, {}, {"DeathLink"});
    ASSERT_TRUE(until([&] { return ann.saw("bounced {\"cause\":\"wall\"}") && ben.saw("Chat hello"); }));
    EXPECT_EQ(ann.scouted.at(0).item, 8);
    EXPECT_EQ(ann.scouted.at(0).index, -1);
    EXPECT_TRUE(ann.saw("Hint 8"));
    // The Bounce goes to those with the tag DeathLink, which ben doesn't have.
    EXPECT_FALSE(ben.saw("bounced {\"cause\":\"wall\"}"));
}

TEST_F(Client, SendsTheCommandsOfTheProtocol) {
    ScriptedServer server(room);
    Player ann("ann", server.address());
    // These two requests are accepted before any connection exists and must arrive right after the
    // login, in the order in which they were made.
    ann.client.LocationScouts({2, 1}, 0);
    ann.client.UpdateHint(1, 101, 30);
    EXPECT_FALSE(ann.client.CreateHints({101}));  // the server's version is not known yet
    // The commands from here on are refused instead of stored when no slot is joined, and none of
    // them may show up among the received ones.
    EXPECT_FALSE(ann.client.ConnectUpdate(false, 7, false, {}));
    for (const bool answer : {ann.client.Say("x"), ann.client.Bounce({}, {}, {}, {}), ann.client.Get({}, {}), ann.client.SetNotify({}),
                              ann.client.Set("k", 0, false, {}, {}), ann.client.GetDataPackage({})})
        EXPECT_FALSE(answer);
    // The scouted locations 1 and 2 need an item in the room, since the scripted server has to
    // answer with one.
    room.placed[1] = room.placed[2] = {5, 1, 1};
    ann.client.set_room_info_handler([&] {
        EXPECT_TRUE(ann.client.CreateHints({103, 101}, 2, 10));  // queued until the slot is joined
        ann.client.ConnectSlot("ann", "", 7, {"AP"}, {0, 6, 7});
    });
    ASSERT_TRUE(join(ann));
    ann.client.CreateHints({5});
    ann.client.Get({"a"}, {{"mark", 1}});
    ann.client.Bounce(1, {"g"}, {4}, {});
    ann.client.ConnectUpdate(true, 3, false, {});
    // The extra values are merged into the packet, as "mark" is above, so they must be an object.
    // A plain number throws, and nothing is sent.
    EXPECT_THROW(ann.client.Get({"a"}, 5), std::exception);
    // Sent last, so once it has arrived, all earlier commands have arrived, too.
    ann.client.StatusUpdate(30);
    ASSERT_TRUE(until([&] { return !room.commands("StatusUpdate").empty(); }));

    const char* const expected[] = {
        R"({"cmd":"Connect","game":"Velocity Edge Karts","items_handling":7,"name":"ann","password":"","tags":["AP"],"uuid":"uuid","version":{"build":7,"class":"Version","major":0,"minor":6}})",
        R"({"cmd":"LocationScouts","create_as_hint":0,"locations":[1,2]})",
        R"({"cmd":"UpdateHint","location":101,"player":1,"status":30})",
        R"({"cmd":"CreateHints","locations":[101,103],"player":2,"status":10})",
        R"({"cmd":"GetDataPackage","games":["Archipelago"]})",
        R"({"cmd":"GetDataPackage","games":["Velocity Edge Karts"]})",
        R"({"cmd":"CreateHints","locations":[5],"player":1})",
        R"({"cmd":"Get","keys":["a"],"mark":1})",
        R"({"cmd":"Bounce","data":1,"games":["g"],"slots":[4]})",
        R"({"cmd":"ConnectUpdate","items_handling":3})",
        R"({"cmd":"StatusUpdate","status":30})",
    };
    // The server writes this list while the test reads it, so the lock is held for the whole
    // comparison.
    const std::lock_guard guard(room.lock);
    ASSERT_EQ(room.received.size(), std::size(expected));
    // nlohmann sorts the keys of an object, so the texts can be compared as they are. The expected
    // ones must therefore have their keys in alphabetical order.
    for (std::size_t i = 0; i < std::size(expected); ++i) EXPECT_EQ(room.received[i].dump(), expected[i]);
}

TEST_F(Client, TwoOnOneSlotShareTheStorage) {
    ScriptedServer server(room);
    Player one("ann", server.address()), two("ann", server.address());
    ASSERT_TRUE(join(one));
    ASSERT_TRUE(join(two));
    two.client.SetNotify({"k"});
    two.client.Get({"k"}, {});  // the answer shows that SetNotify was handled, too
    ASSERT_TRUE(until([&] { return two.retrieved.contains("k"); }));
    EXPECT_TRUE(two.retrieved["k"].is_null());

    // Each case goes on from the value that the last one left, so their order matters. The key has
    // no value at first and gets the default 5; then 5 + 3 = 8; then 8 | 6 = 14 and 14 & 12 = 12;
    // then the maximum with 20 is 20 and the minimum with 15 is 15. The last two replace the value
    // before they change it.
    const struct {
        std::vector<Step> steps;
        json result;
    } cases[] = {
        {{}, 5},
        {{{"default", 0}, {"add", 3}}, 8},
        {{{"or", 6}, {"and", 12}}, 12},
        {{{"max", 20}, {"min", 15}}, 15},
        {{{"replace", {{"a", 1}}}, {"update", {{"b", 2}}}, {"pop", "a"}}, {{"b", 2}}},
        {{{"replace", json::array()}, {"add", json::array({7})}}, json::array({7})},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(one.client.Set("k", 5, true, c.steps, nullptr));
        // `one` hears of the new value because it asked for a reply in Set, and `two` because of
        // its SetNotify.
        EXPECT_TRUE(until([&] { return one.stored["k"] == c.result && two.stored["k"] == c.result; })) << c.result;
    }
}

TEST_F(Client, ComesBackAfterDropsRestartsAndSilence) {
    // Keeps one port number for the whole test, so that a restarted server is found at the address
    // that the client already knows.
    const HeldPort port;
    auto server = std::make_unique<ScriptedServer>(room, port.number());
    Player ann("ann", server->address());
    ann.client.setChecksAwaitServer(true);
    ASSERT_TRUE(join(ann));
    // When this handler runs, the state and the seed's name are already reset, but the slot number
    // is kept. A check made at this moment must not get lost: it is sent after the next login,
    // which the wait for "checked [101]" shows.
    ann.client.set_socket_disconnected_handler([&] {
        EXPECT_EQ(ann.client.state(), State::DISCONNECTED);
        EXPECT_EQ(ann.client.seedName(), "");
        EXPECT_EQ(ann.client.slot(), 1);
        ann.client.LocationChecks({101});
        ann.log.push_back("lost");
    });
    server->dropAll();
    ASSERT_TRUE(until([&] { return ann.saw("checked [101]"); }));

    server.reset();
    ASSERT_TRUE(until([&] { return ann.saw("error"); }));  // reconnecting fails, since no server is running
    // Added while no server is running, so the client can learn of this location only through a
    // new login.
    room.slots[0].missing.insert(104);
    server = std::make_unique<ScriptedServer>(room, port.number());
    ASSERT_TRUE(until([&] { return ann.client.missingLocations().contains(104); }));

    server->refuseWith("Full");
    server->dropAll();
    ASSERT_TRUE(until([&] { return ann.saw("refused Full"); }));
    // A refusal leaves the connection open in the state before the login, so ConnectSlot can be
    // tried again on the same line.
    EXPECT_EQ(ann.client.state(), State::ROOM_INFO);
    server->refuseWith("");
    EXPECT_TRUE(ann.client.ConnectSlot("ann", "", 7, {}, {}));
    ASSERT_TRUE(until([&] { return ann.client.state() == State::SLOT_CONNECTED; }));

    // Clears the earlier "lost", which would otherwise end the next wait at once.
    ann.log.clear();
    server->dropAll();
    server->peer().freeze();  // accepts connections but sends nothing
    ASSERT_TRUE(until([&] { return ann.saw("lost"); }));
    int polls = 0;
    // Gives the client 300 polls against a server that says nothing. It must go on trying to
    // connect and not take the accepted connection for a finished one.
    ASSERT_TRUE(until([&] { return ++polls > 300; }));
    EXPECT_EQ(ann.client.state(), State::SOCKET_CONNECTING);
    server->peer().thaw();
    EXPECT_TRUE(until([&] { return ann.client.state() == State::SLOT_CONNECTED; }));
}

TEST_F(Client, TheEndOfALineIsNoFailedAttempt) {
    // Short times let the client notice the silence of the frozen server soon. They are global, so
    // the end of the test sets them back for the tests that follow.
    wslink::g_times.ping = wslink::g_times.pong = 100;
    ScriptedServer server(room);
    Player ann("ann", server.address());
    ASSERT_TRUE(join(ann));
    server.peer().freeze();
    ASSERT_TRUE(until([&] { return ann.saw("lost"); }));
    // A line that worked and then ended is reported as lost, not as an error.
    EXPECT_FALSE(ann.saw("error"));
    wslink::g_times = {};
}

TEST_F(Client, RequestsWaitWhenTheHandlerOfTheLoginEndsTheLine) {
    ScriptedServer server(room);
    Player ann("ann", server.address());
    ann.client.UpdateHint(1, 101, 30);
    ann.client.LocationScouts({102}, 0);
    ann.client.set_slot_connected_handler([&](const json&, const auto&) {
        // Only the first login ends the line. Without this guard each login would end its own
        // line, and the waiting requests would never get through.
        if (ann.saw("slot")) return;
        ann.log.push_back("slot");
        ann.client.renewLine();
    });
    // Added by hand and not with join(), since the first login ends at once and the test waits for
    // an answer instead.
    players.push_back(&ann);
    ASSERT_TRUE(until([&] { return !ann.scouted.empty(); }));
    // The request must survive the early end of the line, but must not be sent twice because of
    // it.
    EXPECT_TRUE(until([&] { return room.commands("UpdateHint").size() == 1; }));
}

TEST_F(Client, AsksAServerLessOftenThatEndsEachLine) {
    ScriptedServer server(room);
    Player ann("ann", server.address());
    players.push_back(&ann);
    server.dropAfter(1);
    const u32 start = FastClock();
    const auto logins = [&] { return std::ranges::count(ann.log, "lost"); };
    ASSERT_TRUE(until([&] { return logins() == 4; }));
    // Four lost lines have three waits between them. Each is twice as long as the one before, 3, 6
    // and 12 seconds, so more than 21,000 ms must have passed on the fast clock.
    EXPECT_GT(FastClock() - start, 3000u + 6000 + 12000);
}

TEST_F(Client, WithoutASchemeItFindsTheServersOwn) {
    const PeerCertificate own = PeerCertificate_Make();
    ScriptedServer plain(room), secure(room, 0, &own);
    Player ann("ann", plain.address("")), ben("ben", secure.address("")), fixed("ann", plain.address("wss://"));
    players.push_back(&fixed);
    EXPECT_TRUE(join(ann));
    EXPECT_TRUE(join(ben));
    EXPECT_EQ(ann.client.uri(), plain.address("ws://"));
    EXPECT_EQ(ben.client.uri(), secure.address("wss://"));
    ASSERT_TRUE(until([&] { return fixed.saw("error"); }));
    EXPECT_EQ(fixed.client.uri(), plain.address("wss://"));
}

// An attacker can interrupt the connection and answer instead of the server, but lacks the server's certificate.
TEST_F(Client, AfterTlsNothingIsSentWithoutIt) {
    const PeerCertificate own = PeerCertificate_Make();
    const HeldPort port;
    auto secure = std::make_unique<ScriptedServer>(room, port.number(), &own);
    Player ann("ann", secure->address(""));
    ASSERT_TRUE(join(ann));
    secure.reset();
    // Removes the login at the first server, so that any Connect found later was sent to the
    // second one.
    room.received.clear();
    const ScriptedServer forger(room, port.number());
    int errors = 0;
    ann.client.set_socket_error_handler([&](const std::string&) { ++errors; });
    // Three failed attempts show that the client has really tried. The second condition ends the
    // wait early if a login does arrive.
    ASSERT_TRUE(until([&] { return errors >= 3 || !room.commands("Connect").empty(); }));
    EXPECT_TRUE(room.commands("Connect").empty());
    EXPECT_TRUE(ann.client.uri().starts_with("wss://"));
}

TEST_F(Client, StoresOnlyTheNamesThatItAskedFor) {
    const ScratchFolder folder;
    const auto store = std::make_shared<DefaultDataPackageStore>(folder / "names");
    ScriptedServer server(room);
    Player ann("ann", server.address(), store);
    ASSERT_TRUE(join(ann));
    ASSERT_TRUE(until([&] { return ann.client.dataPackageValid(); }));
    // Builds a message with names that the client hasn't asked for: the first has a checksum other
    // than the room's, and the second belongs to a game that nobody in the room plays.
    const auto package = [](const char* game, const char* checksum) {
        return json::array({{{"cmd", "DataPackage"}, {"data", {{"games", {{game, packageOf(checksum, {{"Spam", 7}}, json::object())}}}}}}}).dump();
    };
    server.sendAll(package("Velocity Edge Karts", "again"));
    server.sendAll(package("Unplayed", "new"));
    // Messages are handled in order, so once this one is seen, both packages before it have been
    // handled.
    server.sendAll(R"([{"cmd":"Bounced","data":"after"}])");
    ASSERT_TRUE(until([&] { return ann.saw("bounced \"after\""); }));
    json found;
    EXPECT_FALSE(store->load("Velocity Edge Karts", "again", found));
    EXPECT_FALSE(store->load("Unplayed", "new", found));
    for (const char* const game : {"Velocity Edge Karts", "Unplayed"}) EXPECT_EQ(ann.client.get_item_name(7, game), "Unknown");

    store->bytesLeft = 8300;  // 8192 of these bytes are for the file's and its folder's blocks on the disk
    // After the 8192 bytes for the blocks only 108 remain. The item's name alone has 100, so the
    // package doesn't fit, and nothing of it may be found afterwards.
    EXPECT_FALSE(store->save("Large", packageOf("sum", {{std::string(100, 'x'), 1}}, json::object())));
    EXPECT_FALSE(store->load("Large", "sum", found));
}

TEST_F(Client, ABadMessageEndsOnlyItself) {
    ScriptedServer server(room);
    Player ann("ann", server.address());
    ASSERT_TRUE(join(ann));
    // The names arrive some time after the login. Waiting for them keeps their line out of the
    // log, which is compared as a whole below.
    ASSERT_TRUE(until([&] { return ann.saw("names"); }));
    // Stands behind a bad command in the same message. The expected log doesn't contain it, so the
    // rest of a bad message is dropped, too.
    const std::string good = R"({"cmd":"Bounced","data":"after"})";
    const std::pair<std::string, const char*> cases[] = {
        {"[{\"cmd\"", "no valid JSON"},
        {"[{\"cmd\":5}," + good + "]", "type must be string, but is number"},
        {"[{}," + good + "]", "type must be string, but is null"},
        {"[{\"cmd\":\"ReceivedItems\",\"index\":0,\"items\":[{\"item\":1}]}]", "'location' not found"},
        {"[{\"cmd\":\"SetReply\",\"key\":\"k\"}]", "'value' not found"},
        {std::string(100'000, '[') + std::string(100'000, ']'), "too deeply nested"},
        {json::array({{{"cmd", "RoomUpdate"}, {"checked_locations", std::vector<int>(100'000, 101)}}}).dump(), "too long a list"},
        {json(std::vector<json>(70'000, {{"cmd", "Unheard"}})).dump(), "too long a list"},
        {R"([{"cmd":"RoomInfo","games":["Velocity Edge Karts"]}])", "a second RoomInfo"},
        {R"([{"cmd":"ReceivedItems","index":2000000000,"items":[{"item":1,"location":1,"player":1}]}])", "too many items"},
    };
    for (const auto& [message, complaint] : cases) {
        ann.log.clear();
        testing::internal::CaptureStderr();
        server.sendAll(message);
        // Shows that the connection has survived the bad message. The unknown command before the
        // Bounced is passed over without harm to the one after it.
        server.sendAll(R"([{"cmd":"Unheard"},{"cmd":"Bounced","data":"next"}])");
        EXPECT_TRUE(until([&] { return !ann.log.empty(); }));
        EXPECT_EQ(ann.log, std::vector<std::string>{"bounced \"next\""});
        const std::string said = testing::internal::GetCapturedStderr();
        EXPECT_NE(said.find("APClient: onmessage() error: "), std::string::npos) << said;  // `said` may contain other messages, too
        EXPECT_NE(said.find(complaint), std::string::npos) << said;
    }
}

TEST_F(Client, ReadsWhatTheServerMayLeaveOut) {
    ScriptedServer server(room);
    Player ann("ann", server.address());
    ASSERT_TRUE(join(ann));
    ASSERT_TRUE(until([&] { return ann.saw("names"); }));
    // Each message leaves out or repeats something, and the log must match exactly. Location 102
    // is already checked when it comes the second time, so only "update" follows. NaN and
    // -Infinity aren't valid JSON, but Python's json module writes them, so they must not spoil
    // the message.
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {R"([{"cmd":"RoomUpdate","checked_locations":[5,101,102]}])", {"checked [101,102]", "update"}},  // the first location doesn't belong to the slot
        {R"([{"cmd":"RoomUpdate","checked_locations":[102]}])", {"update"}},
        {R"([{"cmd":"ReceivedItems","index":5,"items":[]}])", {"items 0"}},
        {R"([{"cmd":"ConnectionRefused"}])", {"refused "}},
        {R"([{"cmd":"PrintJSON","data":[{"text":"x","color":3}],"countdown":2}])", {" x"}},
        {R"([{"cmd":"Connected","team":0,"slot":1,"players":[]}])", {"slot"}},
        {R"([{"cmd":"SetReply","key":"k","value":NaN,"original_value":-Infinity},{"cmd":"Bounced","data":1}])", {"bounced 1"}},
    };
    for (const auto& [message, expected] : cases) {
        ann.log.clear();
        server.sendAll(message);
        EXPECT_TRUE(until([&] { return ann.log == expected; })) << message << json(ann.log);
    }
    // The Connected message above had no slot data, and its handler overwrote the earlier data
    // with null.
    EXPECT_TRUE(ann.slotData.is_null());

    ann.log.clear();
    const std::string tooLong(100'000, 'x');
    server.sendAll(R"([{"cmd":"PrintJSON","data":[{"text":")" + tooLong + R"("}]},{"cmd":"Bounced","data":{"cause":")" + tooLong + R"("}}])");
    ASSERT_TRUE(until([&] { return ann.log.size() == 2; }));
    // Texts of 100,000 characters reach the handlers shortened, so one message can't fill the log
    // or the screen.
    for (const std::string& text : ann.log) EXPECT_LT(text.size(), 1100u);
}

TEST_F(Client, LearnsNamesOnceAndKeepsThem) {
    const ScratchFolder folder;
    const auto store = std::make_shared<RefusalDataPackageStore>(folder / "names");
    room.packages["Archipelago"] = packageOf("a1", {{"Nothing", -1}}, {{"Server", -2}});
    room.packages["Velocity Edge Karts"] = packageOf("v1", {{"Turbo", 7}}, {{"First lap", 101}});
    const auto requests = [&] { return room.commands("GetDataPackage").size(); };
    // Each visit is a new client with the same store, so what it knows without asking can only
    // come from the disk. The player is local, so the list is emptied before it goes out of scope;
    // otherwise until() would later poll a client that no longer exists.
    const auto visit = [&](ScriptedServer& server) {
        Player ann("ann", server.address(), store);
        players = {};
        EXPECT_TRUE(join(ann));
        EXPECT_TRUE(until([&] { return ann.client.dataPackageValid(); }));
        EXPECT_EQ(room.packages["Velocity Edge Karts"]["checksum"], store->checksum());
        EXPECT_EQ(ann.client.get_item_name(-1, "Velocity Edge Karts"), "Nothing");  // names of the server's own items are valid for every game
        EXPECT_EQ(ann.client.get_item_name(7, "Archipelago"), "Unknown");
        EXPECT_EQ(ann.client.get_location_name(101, "Velocity Edge Karts"), "First lap");
        // without the game's name this location isn't found, because a search through 1,000 games would stall the program
        EXPECT_EQ(ann.client.get_location_name(101, ""), "Unknown");
        players = {};
        return std::string(ann.client.get_item_name(7, "Velocity Edge Karts"));
    };
    ScriptedServer server(room);
    EXPECT_EQ(visit(server), "Turbo");
    EXPECT_EQ(requests(), 2u);
    EXPECT_EQ(visit(server), "Turbo");
    EXPECT_EQ(requests(), 2u);  // the names come from the disk, not from the server

    room.packages["Velocity Edge Karts"] = packageOf("v2", {{"Boost", 7}}, {{"First lap", 101}});
    EXPECT_EQ(visit(server), "Boost");
    // Only the game whose checksum changed is asked for again, so the count grows by one and not
    // by two.
    EXPECT_EQ(requests(), 3u);
    json written;
    ASSERT_TRUE(store->load("Velocity Edge Karts", "v2", written));
    // Cuts the file off in the middle of its JSON. The client must take it as absent and ask the
    // server once more.
    std::filesystem::resize_file(store->get_path("Velocity Edge Karts", "v2"), 20);
    EXPECT_EQ(visit(server), "Boost");
    EXPECT_EQ(requests(), 4u);
}

TEST_F(Client, WaitsForNoNamesBeforeItPlays) {
    // Adds ten slots with a game each. The letter's code serves as slot number and as item id, for
    // example 97 for "a".
    for (const char letter : std::string("abcdefghij")) {
        const std::string name(1, letter);
        room.slots.push_back({.number = letter, .name = name, .game = name});
        room.packages[name] = packageOf("1", {{"Item", letter}}, json::object());
    }
    // One package that can't be read must not keep the client from learning the names of the games
    // after it.
    room.packages["c"]["item_name_to_id"] = "broken";
    ScriptedServer server(room);
    Player ann("ann", server.address());
    // Starts at 1 so that the expectation of 0 fails if the stored values never arrive.
    std::size_t requestsBefore = 1;  // number of requests for names that the room had received when the stored values arrived
    ann.client.set_slot_connected_handler([&](const json&, const auto&) {
        ann.client.Get({"progress"}, {});
        ann.client.Get({}, {});
    });
    ann.client.set_retrieved_handler([&](const json& values) {
        // The second Get asks for no keys, and its empty answer must not overwrite the number.
        if (!values.empty()) requestsBefore = room.commands("GetDataPackage").size();
    });
    ASSERT_TRUE(join(ann));
    ASSERT_TRUE(until([&] { return ann.client.get_item_name('j', "j") == "Item"; }));
    EXPECT_EQ(requestsBefore, 0u) << "on a slow connection the values would have to wait";
}

// A room can send wrong names for any game, under a checksum that other rooms use, too. These names must stay in that room.
TEST_F(Client, ARoomNamesNothingForOthers) {
    const ScratchFolder folder;
    const auto store = std::make_shared<DefaultDataPackageStore>(folder / "names");
    // Both rooms use the same checksum and differ only in their seed and in the name of item 7.
    // The shared store has seen the first room's name when the second client starts, and must not
    // hand it over.
    const auto nameIn = [&](const char* seed, const char* name) {
        room.seed = seed;
        room.packages["Velocity Edge Karts"] = packageOf("known", {{name, 7}}, json::object());
        const ScriptedServer server(room, 0);
        Player ann("ann", server.address(), store);
        players = {};
        EXPECT_TRUE(join(ann));
        EXPECT_TRUE(until([&] { return ann.client.dataPackageValid(); }));
        players = {};
        return std::string(ann.client.get_item_name(7, "Velocity Edge Karts"));
    };
    EXPECT_EQ(nameIn("planted", "Free money"), "Free money");
    EXPECT_EQ(nameIn("honest", "Turbo"), "Turbo");
}

namespace {

// Like the session, this player keeps the checks until the server has confirmed them.
struct CarefulPlayer : Player {
    std::set<i64> unconfirmed;
    std::vector<i64> got;
    int lost = 0;

    explicit CarefulPlayer(const std::string& uri) : Player("ann", uri) {
        client.setChecksAwaitServer(true);
        client.set_socket_disconnected_handler([this] { ++lost; });
        // Takes an item only if its index is the next one. After a new login the server may send
        // the list from the start: with three items held, those with index 0 to 2 are skipped and
        // index 3 is added.
        client.set_items_received_handler([this](const std::vector<APClient::NetworkItem>& list) {
            for (const auto& item : list)
                if (item.index == static_cast<i32>(got.size())) got.push_back(item.item);
        });
        client.set_location_checked_handler([this](const APClient::Ids& ids) {
            for (const i64 id : ids) unconfirmed.erase(id);
        });
        // The line may have ended after the server took a check but before it confirmed it. Such
        // checks are removed first, and only the others are sent again.
        client.set_slot_connected_handler([this](const json&, const auto&) {
            std::erase_if(unconfirmed, [&](i64 id) { return client.checkedLocations().contains(id); });
            if (!unconfirmed.empty()) client.LocationChecks({unconfirmed.begin(), unconfirmed.end()});
        });
    }

    void check(i64 location) {
        // Remembered before it is sent, so the check isn't lost if sending throws.
        unconfirmed.insert(location);
        try {
            client.LocationChecks({location});
        } catch (const std::exception&) {}  // thrown if the connection has just broken; this player sends the check again after the next login
    }
};

// The second number in Linux's statm is the resident size in pages; the factor assumes pages of 4
// KiB.
long residentKiB() {
    long total = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    return resident * 4;
}

}  // namespace

// Hours of play in fast motion: the server breaks the connection again and again. VEK_LONG_SESSION=1 runs the full length.
TEST_F(Client, LosesNothingInALongSession) {
    const bool whole = std::getenv("VEK_LONG_SESSION");
    // Both lengths have 20 checks for each drop: 500 / 25 and 10,000 / 500.
    const int checks = whole ? 10'000 : 500, drops = whole ? 500 : 25;
    const auto entries = [](const char* folder) { return std::distance(std::filesystem::directory_iterator(folder), {}); };
    // Otherwise the room's own list of commands would grow during the test and hide what the
    // client does with memory.
    room.keepCommands = false;
    room.placed.clear();
    room.slots[0].missing.clear();
    for (int i = 1; i <= checks; ++i) {
        room.slots[0].missing.insert(i);
        // Location i holds item i for the player herself, so at the end the items must be exactly
        // the numbers from 1 to `checks`.
        room.placed[i] = {i, i, 1};
    }
    ScriptedServer server(room);
    CarefulPlayer ann(server.address());
    ASSERT_TRUE(join(ann));
    // Counted after the first login, so that one connection with its thread and socket is part of
    // the number to compare with.
    const auto files = entries("/proc/self/fd"), threads = entries("/proc/self/task");
    // Waits for the loss first. Right after dropAll the client may still be in SLOT_CONNECTED from
    // the old line, and the second wait would end too early.
    const auto dropOnce = [&] {
        const int before = ann.lost;
        server.dropAll();
        return until([&] { return ann.lost > before; }) && until([&] { return ann.client.state() == State::SLOT_CONNECTED; });
    };
    for (int i = 1; i <= checks; ++i) {
        ann.check(i);
        // Polls only now and then, so that checks pile up and a drop hits some that are sent but
        // not confirmed.
        if (i % 7 == 0) ann.client.poll();
        if (i % (checks / drops) == 0) { ASSERT_TRUE(dropOnce()); }
    }
    ASSERT_TRUE(until([&] { return ann.unconfirmed.empty() && ann.got.size() == static_cast<std::size_t>(checks); }));
    std::sort(ann.got.begin(), ann.got.end());
    for (int i = 1; i <= checks; ++i) {
        ASSERT_EQ(ann.got[static_cast<std::size_t>(i - 1)], i);
        // The room must have counted each location once, so a check that was sent again after a
        // drop didn't count twice.
        ASSERT_EQ(room.checkCount[i], 1) << i;
    }
    // Threads and sockets of the old lines may take a moment to end, so the test waits for the
    // numbers to come down.
    EXPECT_TRUE(until([&] { return entries("/proc/self/fd") <= files && entries("/proc/self/task") <= threads; }));

    for (int i = 0; whole && i < drops; ++i) {  // breaks the connection `drops` more times without new checks, so that memory can only grow through a leak
        // Prints five times during the 500 drops, once for every 100.
        if (i % (drops / 5) == 0) std::printf("after %d drops: %ld KiB resident\n", ann.lost, residentKiB());
        ASSERT_TRUE(dropOnce());
    }
    if (whole) std::printf("after %d drops: %ld KiB resident\n", ann.lost, residentKiB());
}
