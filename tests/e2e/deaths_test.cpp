// Traps, and deaths that players share (DeathLink), in the real program.
#include "core/ids/item.h"
#include "tests/support/seed_play.h"

#include <future>
#include <gtest/gtest.h>

namespace {
struct Mode {
    const char* name;
    int number;
    const char* struck;  // text in the log of the player who receives the death
};

// Two programs play in one simulated room, once for each mode. A test calls seat first, then
// creates the server from the room, then calls start for each player, which needs the server's
// address.
class SharedDeaths : public testing::TestWithParam<Mode> {
protected:
    static constexpr const char* Names[] = {"Player", "Other"};
    ScriptedRoom room;
    PlayFolder folders[2];

    void seat() {
        seed::Made made = seed::Make({.tracks = 1});
        made.options()["death_link"] = GetParam().number;
        made.options()["death_link_send"] = 7;
        made.options()["deathlink_amnesty"] = 1;
        // Folders and names count from 0, but the slots of the room count from 1.
        for (int i = 0; i < 2; ++i) seed::Seat(room, made, seed::Place(made), i + 1, Names[i]);
    }
    std::future<ProgramEnd> start(const ScriptedServer& server, int i, std::vector<std::string> variables) {
        folders[i].stage({{"room", {{"address", server.address()}, {"player", Names[i]}}}});
        for (const char* always : {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=3", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=50", "VEK_DEV_NO_ITEMS=1", "VEK_DEV_LAPS=7",
                                   "VEK_DEV_NO_PICTURES=1"})
            variables.emplace_back(always);
        // launch::async gives each program a thread of its own, so both are in the room together.
        // The variables are copied into the task, but the folder belongs to the fixture, which has
        // to outlive it; the future waits for the task when it is destroyed.
        return std::async(std::launch::async, [this, i, variables] { return folders[i].play(variables); });
    }
};
}  // namespace

TEST(TrapsOfARoom, StrikeInARaceOnceAndNotAgainAfterARestart) {
    ScriptedRoom room;
    PlayFolder play;
    const seed::Made made = seed::Make({.tracks = 1});
    seed::Seat(room, made, seed::Place(made));
    room.slot(1).items.push_back({.item = ids::Trap::item(ids::Trap::NitroDrop), .location = -1, .player = 0, .flags = 4});
    ScriptedServer server(room);
    play.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}});
    const auto race = [&] {
        EXPECT_EQ(play.play({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_FRAME=700"}).status, 0);
        return play.read("vek-ap.log");
    };
    // The log grows over both starts while the room offers the trap each time. After the second
    // start there are two connects, but still one "active" and one "cleared", so the trap was not
    // carried out again.
    for (int start = 1; start <= 2; ++start) {
        const std::string log = race();  // the log also has the lines of earlier starts
        EXPECT_EQ(timesIn(log, "fresh connect: dropped"), start);
        EXPECT_EQ(timesIn(log, "[AP TRAP] active: Nitro Drop"), 1) << log;
        EXPECT_EQ(timesIn(log, "[AP TRAP] cleared: Nitro Drop"), 1) << log;
    }
}

TEST_P(SharedDeaths, StrikeTheOtherPlayerAndNeverComeBack) {
    seat();
    ScriptedServer server(room);
    // With the six rounds added below, the race is restarted seven times; one death sent is enough
    // for the checks.
    std::string restarts = "VEK_DEV_PAD=race+90:Z,pause+12:D,24:X";
    for (int i = 0; i < 6; ++i) restarts += ",race+90:Z,pause+12:D,24:X";
    auto one = start(server, 0, {restarts, "VEK_DEV_EXIT_FRAME=3000"}), other = start(server, 1, {"VEK_DEV_EXIT_FRAME=3000"});
    // Both programs have been started by now, so waiting for one does not hold up the other. The
    // logs are read after both have ended.
    ASSERT_EQ(one.get().status, 0);
    ASSERT_EQ(other.get().status, 0);

    const std::string sender = folders[0].read("vek-ap.log"), struck = folders[1].read("vek-ap.log");
    EXPECT_GE(timesIn(sender, "[AP DEATH] sent: restarted the race"), 1) << sender;
    EXPECT_GE(timesIn(sender, "Trophy Race level=3 win=35011000 -> a loss sends (win open and in logic)"), 1) << sender;
    EXPECT_GE(timesIn(struck, GetParam().struck), 1) << struck;
    // The death that was received must not be passed on, or two players could strike each other
    // without end.
    EXPECT_EQ(timesIn(struck, "[AP DEATH] sent"), 0) << "an echo\n" << struck;
    EXPECT_EQ(timesIn(sender, "[AP DEATH] received"), 0) << sender;
    // Each death sent must reach the room as exactly one Bounce; since the other player sent none,
    // the sender's log accounts for all of them.
    EXPECT_EQ(int(room.commands("Bounce").size()), timesIn(sender, "[AP DEATH] sent"));
}
INSTANTIATE_TEST_SUITE_P(EachMode, SharedDeaths,
                         testing::Values(Mode{"MaskReset", 1, "received -> forced mask reset"}, Mode{"MaskResetWithHits", 2, "received -> forced mask reset"},
                                         Mode{"RaceLoss", 3, "received -> race loss"}, Mode{"WeaponHit", 4, "received -> weapon hit, spun out"}),
                         [](const auto& info) { return std::string(info.param.name); });
