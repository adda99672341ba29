// Joins a seed of the seed maker on the scripted server, for tests. There is no game loop: a test calls the functions that it needs.
#pragma once
#include "ap/runtime/features.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/log.h"
#include "game/asks/level_entry.h"
#include "psx/disc/assets.h"
#include "tests/ap/contract/apply_slot_options.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/fresh_game.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>
#include <optional>

extern const ApFeature ApReceivedItems;

class SeededGame : public testing::Test {
protected:
    const WorkFolder folder;
    FreshLevel level{1, ids::Level::DustbowlGorge, ids::GameMode::Adventure};
    ScriptedRoom room;
    seed::Made made;
    std::optional<ScriptedServer> server;

    SeededGame() { Assets_LocateGameFolder("."); }
    void give(i64 item, int count = 1) {
        while (count-- > 0) room.slot(1).items.push_back({.item = item, .location = -1, .player = 0, .flags = 1});
    }
    void seat(const seed::Switches& switches) {
        made = seed::Make(switches);
        seed::Seat(room, made, seed::Place(made));
        room.slot(1).items.clear();  // removes the seed's starting items; afterwards a test can `give` others
    }
    void join() {
        ApLog_Close();  // the log's next line then opens a file in this test's folder
        Globals().loadStep = ids::LoadStep::None;
        room.seed = testing::UnitTest::GetInstance()->current_test_info()->name();  // gives each test a separate room
        server.emplace(room);
        ApSession_Reconnect(server->address(), "Player", "");
        ASSERT_TRUE(until([] { return ApSession_IsSlotConnected() && ApItems_AreComplete(); })) << ApSession_GetStatusText();
    }
    template <class Done> static bool until(Done done) {
        return Wait_Until([&] {
            if (done()) return true;
            ApReceivedItems.frame(Game());
            return false;
        });
    }
    ~SeededGame() override {
        ApSession_Teardown();
        ApReceivedItems.frame(Game());  // makes the game forget the items of that room
        RaceEntry_OnLevelRequest(-1);   // ends the race of that room
        ApplySlotOptions(nullptr);
        ApLog_Close();
    }
};
