// What a player has won must not be lost or counted twice, for example if the program ends early or the room is set back.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/support/pad_presses.h"
#include "tests/support/saved_adventure.h"
#include "tests/support/seed_play.h"

#include <atomic>
#include <chrono>
#include <future>
#include <sstream>

using namespace ids;

namespace {
// Runs the program several times against one scripted room and checks that wins and fruit reach it
// exactly once. Each test seats a seed, lets something be won or received, disturbs the course by
// an early exit, a room set back, another seed or a lost connection, and then visits a hub so that
// the program can join and deliver what it kept. The play folder carries the program's memory from
// run to run, while the room's checked locations and storage show the outcome.
class KeptRooms : public SeedPlay {
protected:
    // Winning the race that is started with VEK_DEV_RACE=0 checks this location, so the trophy's
    // number isn't the race's number.
    static constexpr i64 Race = Loc::trophy(7);

    void visitHub() { EXPECT_EQ(run({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_EXIT_FRAME=300"}).status, 0); }
    // The last press falls while the results are shown and the program exits after it, so the
    // player never goes on from there.
    void endOverTheResults() {
        PadPresses pad;
        pad.see("results").press("U");
        const ProgramEnd end = run({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=0", "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=40", pad.variable(),
                                    "VEK_DEV_EXIT_AFTER_PAD=1"});
        EXPECT_EQ(end.status, 0) << end.out << end.err;
    }
    // Returns 0 also when the room has no such key yet, so an empty bank and a missing one look
    // alike to the tests.
    i64 banked() {
        for (const auto& [key, value] : room.storage)
            if (key.starts_with("vek_quenna_banked") && value.is_number()) return value.get<i64>();
        return 0;
    }
    bool isWon() { return room.slot(1).checked.contains(Race); }
};
}  // namespace

TEST_F(KeptRooms, AWinIsKeptBeforeThePlayerGoesOnAndFruitIsBankedOnce) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    visitHub();
    // The copy is taken before the fruit and the win, so going back to it makes the room forget
    // both.
    const ScriptedRoom::Save early = room.save();
    const auto giveFruit = [this] { give(Items::id(Items::Quenna10)); };
    giveFruit();
    endOverTheResults();
    EXPECT_FALSE(isWon()) << "the results show it still";
    visitHub();
    EXPECT_TRUE(isWon()) << log();
    const i64 atFirst = banked();
    // The race itself may add fruit to the 10 that were given, so only a lower bound is certain.
    EXPECT_GE(atFirst, 10);

    room.setBack(early);
    // The room lost the gift when it was set back, so it is given again. The program must
    // recognise it as the one it has already banked.
    giveFruit();
    visitHub();
    EXPECT_TRUE(isWon()) << log();
    EXPECT_EQ(banked(), atFirst);
    // The fruit is logged in one of two ways, depending on whether it is banked at once or held
    // during a race. The sum over all runs must be 1, whichever way it took.
    EXPECT_EQ(timesIn(log(), "+10 received AP fruit") + timesIn(log(), "held for this race +10"), 1) << log();
}

TEST_F(KeptRooms, AnotherSeedBehindTheAddressIsAskedForInTheNextPause) {
    seat({.tracks = 18, .modes = seed::EveryMode});
    Adventure_Save(play);
    ScriptedServer server(room);
    join(server);
    Adventure_BindRoom(play, server.address(), "Player");
    for (const bool isWanted : {false, true}) {
        room.seed = "yesterday";
        // Forgets the commands of the previous round, so that the counts below belong to this
        // round alone.
        room.received.clear();
        server.afterMessage = [&] {  // the host starts another seed at the same address
            // Waits until the program has joined far enough to scout locations. The test for
            // "today" lets the change happen once per round, as otherwise each later message would
            // drop the connections again.
            if (room.commands("LocationScouts").empty() || room.seed == "today") return;
            room.seed = "today";
            server.dropAll();
        };
        PadPresses pad;
        const std::string aWhile(15, ' ');
        pad.see("hub").press(aWhile + "Z").see("pause").press((isWanted ? " X" : " T") + aWhile + "T").see("hub").press("Z");
        const ProgramEnd end = play.play({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_NO_PICTURES=1", pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1"});
        EXPECT_EQ(end.status, 0) << end.out << end.err << log();
        // The first Connect belongs to the old seed. A second one may follow only if the player
        // agrees, so the program has to notice the new seed before it sends Connect.
        EXPECT_EQ(room.commands("Connect").size(), isWanted ? 2u : 1u);
        server.afterMessage = nullptr;
    }
}

TEST_F(KeptRooms, WhatIsWonAfterDisconnectingWaitsForTheRoom) {
    seat({.tracks = 18, .modes = seed::EveryMode});
    PadPresses pad;
    // Disconnects on the connection page during the race, then wins.
    pad.see("race").press("Z").see("pause").press("UUX  DDDDDDDX DDDDDDX  T T T").see("results").press("  X").see("hub").press("U");
    const ProgramEnd end = run(
        {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=0", "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=40", pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_TRUE(end.complained("what is won waits for the room")) << end.err;
    // The win was made without a connection, so only the play folder can carry it into the next
    // run.
    EXPECT_FALSE(isWon());
    visitHub();
    EXPECT_TRUE(isWon()) << log();
}

// One program is in a hub, the other one drives a race. Both receive the same fruit.
TEST_F(KeptRooms, FruitForTwoProgramsOfOnePlayerIsBankedOnce) {
    constexpr std::size_t QuestionsOfOne = 5;  // number of SetNotify commands that a joining program sends
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 5});
    ScriptedServer server(room);
    join(server);
    PlayFolder elsewhere;
    elsewhere.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}});
    // Two programs have joined once 10 commands have arrived, 5 from each.
    const auto haveJoined = [&](std::size_t programs) { return room.commands("SetNotify").size() >= programs * QuestionsOfOne; };
    server.afterMessage = [&] {
        // The fruit is given only when both programs are connected, so both receive it live. The
        // test for an empty list keeps later messages from giving it again.
        if (!haveJoined(2) || !room.slot(1).items.empty()) return;
        for (int i = 0; i < 3; ++i) server.giveItem(1, {.item = Items::id(Items::Quenna10), .location = -1, .player = 0, .flags = 0});
    };
    std::atomic<bool> isOver = false;
    const auto inTheHub = std::async(std::launch::async, [&] {
        elsewhere.playUntil([&] { return isOver.load(); }, {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_NO_PICTURES=1"});
    });
    // Starts the race only after the first program has joined. The wait of 20 ms paces the loop
    // and also ends it if that program stops early, so the test can't hang here.
    while (!haveJoined(1) && inTheHub.wait_for(std::chrono::milliseconds(20)) == std::future_status::timeout) {}
    const ProgramEnd race = play.play({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_FRAME=1500"});
    // Must come before the wait below, because the program in the hub runs until this is set.
    isOver = true;
    inTheHub.wait();
    EXPECT_EQ(race.status, 0) << race.out;
    ASSERT_EQ(play.play({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_FRAME=300"}).status, 0);
    constexpr std::string_view Bank = "[AP QUENNA BANK] +";
    i64 collected = 0;
    std::istringstream lines(log());
    for (std::string line; std::getline(lines, line);)
        if (const std::size_t at = line.find(Bank); at != line.npos && line.find("received") == line.npos)
            collected += std::atoll(line.c_str() + at + Bank.size());
    // The three gifts of 10 make 30, so a bank that counted them for each program would hold 60
    // and more.
    EXPECT_EQ(banked(), 30 + collected) << log();
}
