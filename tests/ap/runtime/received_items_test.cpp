// Tests that items, fruit and hints are neither lost nor counted twice when a room is joined again.
#include "ap/runtime/quenna_shop.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "tests/ap/runtime/seeded_game.h"

using namespace ids;

// Lets a client join a scripted room, then drops the line or changes the room's storage and items,
// and checks what the client holds afterwards. Two stored values have to fit together: the bank's
// total, and the marker `vek_fx_0_1`, which holds the number of the last item whose effect was
// used, counted from 0. The tests set them back, erase them or write them as another client would.
// Banking happens in the frames of the fruit feature, which `hasBanked` runs while it waits.
extern const ApFeature ApQuenna, ApDeathLink;

namespace {
class ItemsAgain : public SeededGame {
protected:
    // Waits for the loss first, since the old connection would otherwise satisfy the second wait
    // at once. The items must be complete too, or a test could read a count that is still growing.
    void joinAgain() {
        server->dropAll();
        ASSERT_TRUE(until([] { return !ApSession_IsSlotConnected(); }));
        ASSERT_TRUE(until([] { return ApSession_IsSlotConnected() && ApItems_AreComplete(); }));
    }
    // Runs `what` under the room's lock, so `what` must not wait for the server or lock the room
    // itself.
    template <class Change> void change(Change what) {
        const std::lock_guard guard(room.lock);
        what(room);
    }
    // Waits for at least `amount` but then accepts only exactly that. With 20 expected, a total of
    // 40 ends the wait and gives false at once, while a missing 10 lets the wait run out.
    bool hasBanked(i64 amount) {
        const auto isThere = [&] {
            ApQuenna.frame(Game());
            return ApSession_IsQuennaShopKnown() && ApSession_GetQuennaBanked() >= amount;
        };
        return until(isThere) && ApSession_GetQuennaBanked() == amount;
    }
};
}  // namespace

TEST_F(ItemsAgain, TheRoomIsToldOfDeathLinkWithEachConnection) {
    // `seat` is not used here, because the option has to be set after the seed is made and before
    // it is seated.
    made = seed::Make({.tracks = 1});
    made.options()["death_link"] = 1;
    seed::Seat(room, made, seed::Place(made));
    join();
    const auto isTold = [&](std::size_t times) {
        return until([&] {
            ApDeathLink.frame(Game());
            return room.commands("ConnectUpdate").size() == times;
        });
    };
    EXPECT_TRUE(isTold(1));
    joinAgain();
    EXPECT_TRUE(isTold(2));
}

TEST_F(ItemsAgain, FruitIsBankedOnceButAnotherItemUnderItsNumberCounts) {
    const auto forgetMarker = [](ScriptedRoom& room) { room.storage.erase("vek_fx_0_1"); };
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    give(Items::id(Items::Quenna10), 2);
    join();
    ASSERT_TRUE(hasBanked(20));
    // Without the marker the room no longer tells which items were used, yet the same two must not
    // add another 20.
    change(forgetMarker);
    joinAgain();
    EXPECT_TRUE(hasBanked(20)) << ApSession_GetQuennaBanked();
    ASSERT_TRUE(until([&] {  // waits until the room has stored the fruit: a later write would undo the change below
        const std::lock_guard guard(room.lock);
        return std::ranges::any_of(room.storage, [](const auto& row) { return row.first.starts_with("vek_quenna_banked") && row.second == 20; });
    }));
    // The bank now holds 10 from the first item, and number 1 is a different item. The right sum
    // is 10 + 3 = 13. Skipping number 1 as already used would leave 10, and using both items again
    // would give 23.
    change([&](ScriptedRoom& room) {  // as if the room had returned to a save from before the second item
        forgetMarker(room);
        for (auto& [key, value] : room.storage)
            if (key.starts_with("vek_quenna_banked")) value = 10;
        room.slot(1).items[1] = {.item = Items::id(Items::Quenna3), .location = 9, .player = 0};
    });
    joinAgain();
    EXPECT_TRUE(hasBanked(13)) << ApSession_GetQuennaBanked();
    server->giveItem(1, {.item = Items::id(Items::Quenna10), .location = -1, .player = 0});
    EXPECT_TRUE(hasBanked(23)) << ApSession_GetQuennaBanked();
    EXPECT_TRUE(until([&] {
        const std::lock_guard guard(room.lock);
        // Three items have the numbers 0 to 2.
        return room.storage["vek_fx_0_1"] == 2;
    }));
}

TEST_F(ItemsAgain, WhatAnotherClientOfTheSlotHasBankedMeanwhileIsNotBankedAgain) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    join();
    ASSERT_TRUE(hasBanked(0));
    // Does both things that a write by another client causes: the room stores the value, and every
    // connection hears of it through a `SetReply`.
    const auto tellAsOfAnother = [this](const std::string& key, i64 value) {
        change([&](ScriptedRoom& room) { room.storage[key] = value; });
        server->sendAll(nlohmann::json::array({nlohmann::json{{"cmd", "SetReply"}, {"key", key}, {"value", value}}}).dump());
    };
    Game().gameMode |= GameMode::AdventureRaceNone;  // as in an arcade race, during which received items wait
    server->giveItem(1, {.item = Items::id(Items::Quenna10), .location = -1, .player = 0});
    tellAsOfAnother("vek_quenna_banked_v1:" + std::to_string(room.seed.size()) + ':' + room.seed + ":0:1", 10);
    // Marks item 0 as used by the other client, whose 10 fruit are already in the bank. When the
    // waiting item is let through below, a total of 20 would mean that it was counted twice.
    tellAsOfAnother("vek_fx_0_1", 0);
    EXPECT_TRUE(hasBanked(10));
    Game().gameMode &= ~GameMode::AdventureRaceNone;
    ASSERT_TRUE(until([] { return ApItems_Count(Items::id(Items::Quenna10)) == 1; }));
    EXPECT_EQ(ApSession_GetQuennaBanked(), 10);
}

TEST_F(ItemsAgain, ThePlayerKeepsAllItemsWhileTheyAreCounted) {
    constexpr i32 Many = 100;  // so many items that counting them takes several frames
    seat({.tracks = 18, .modes = seed::EveryMode});
    give(Items::id(Items::Trophy), Many);
    join();
    server->dropAll();
    // Keeps the lowest count seen during the waits, because a dip that lasts a few frames would be
    // gone by the end.
    i32 fewest = Many;
    const auto holds = [&](bool isJoined) {
        return until([&] {
            fewest = std::min(fewest, ApItems_CountTrophies());
            return ApSession_IsSlotConnected() == isJoined && ApItems_AreComplete();
        });
    };
    ASSERT_TRUE(holds(false) && holds(true));
    EXPECT_EQ(fewest, Many);
    change([](ScriptedRoom& room) { room.slot(1).items.resize(40); });  // as if the room had returned to a save with 40 items
    joinAgain();
    EXPECT_EQ(ApItems_CountTrophies(), 40);

    const nlohmann::json trophy{{"item", Items::id(Items::Trophy)}, {"location", -1}, {"player", 0}, {"flags", 1}};
    // A list that starts at index 0 replaces the items held so far, so the result is 45 and not 40
    // + 45 = 85.
    server->sendAll(nlohmann::json::array({{{"cmd", "ReceivedItems"}, {"index", 0}, {"items", std::vector(45, trophy)}}}).dump());
    EXPECT_TRUE(until([] { return ApItems_CountTrophies() > 40; }));
    EXPECT_EQ(ApItems_CountTrophies(), 45) << "all of them over the same line, unasked";
}

TEST_F(ItemsAgain, AShopTellsItsHintsToEachRoom) {
    seat({.random = 2, .tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});  // made seeds have shop hints if `random` is even
    join();
    // Other scouts may be sent as well, so only those that ask for a hint in this way are counted.
    const auto count = [this] {
        const auto scouts = room.commands("LocationScouts");
        return std::ranges::count_if(scouts, [](const auto& command) { return command["create_as_hint"] == 2; });
    };
    for (const i64 rooms : {1, 2}) {
        ASSERT_TRUE(until([] { return ApSession_IsQuennaShopKnown() && ApSession_HasScoutInfo(); }));
        // The shop is opened twice in each room, but one command per room is expected: 1 in the
        // first pass, 2 in total after the second.
        for (int opened = 0; opened < 2; ++opened) QuennaShop_SendHints(Level::DriftwoodShore);
        EXPECT_TRUE(until([&] { return count() == rooms; })) << count();
        change([](ScriptedRoom& room) { room.storage.clear(); });  // as if the room was made again from the same seed
        joinAgain();
    }
}

TEST_F(ItemsAgain, AnOldMarkersLineGoesWhenTheRoomHasItsNumber) {
    const char* const File = "vek-ap-fxseen.txt";
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    give(Items::id(Items::Quenna10), 3);
    // `join` is replaced by single steps here, because the file must be written after the server
    // has its address and before the client connects.
    server.emplace(room);
    room.seed = "old";
    // The first line belongs to this room and must go once all three items are banked. The second
    // belongs to another address and must stay as it is, although its seed and player are the
    // same.
    WorkFolder::write(File, server->address("", "127.0.0.1") + "\told\tPlayer\t1\nother:1\told\tPlayer\t7\n");
    ApLog_Close();
    Globals().loadStep = LoadStep::None;
    ApSession_Reconnect(server->address(), "Player", "");
    ASSERT_TRUE(hasBanked(30));
    EXPECT_TRUE(until([&] { return WorkFolder::read(File) == "other:1\told\tPlayer\t7\n"; })) << WorkFolder::read(File);
}
