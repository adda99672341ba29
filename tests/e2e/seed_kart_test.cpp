// What a seed changes for the player in the real program.
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "tests/support/seed_play.h"

#include <functional>
#include <gtest/gtest.h>
#include <thread>

using namespace ids;
using nlohmann::json;

namespace {
// Plays seeds in the real program and checks what the room then knows: the locations checked, the
// values stored and the lines in the program's log. A test first seats a seed with exactly the
// items it lists, may put values into the room's storage, and then starts the program on the hub
// or a track. The fixture's own start adds the adventure mode and leaves out pictures; tests that
// need another mode or their own server bypass it. The room and the log last through all starts of
// one test, so later starts build on earlier ones.
class SeedKart : public SeedPlay {
protected:
    void seat(const seed::Switches& switches, std::initializer_list<i64> items) {
        SeedPlay::seat(switches);
        // Must follow the seating, which makes the slot, and drops whatever items that gave it. A
        // test thus knows all that the player owns.
        room.slot(1).items.clear();
        for (const i64 item : items) give(item);
    }
    ProgramEnd run(std::vector<std::string> variables) {
        variables.insert(variables.end(), {"VEK_DEV_MODE=adv", "VEK_DEV_NO_PICTURES=1"});
        return SeedPlay::run(variables);
    }
};
constexpr const char* Hub = "VEK_DEV_RACE=26";
}  // namespace

TEST_F(SeedKart, TheRacerIsSwappedOnTheHubAndDrivesWithTheRankThatWasChosen) {
    constexpr i64 Racer = Items::racer(RosterSlot::Mewla), Speed = Items::capability(RosterSlot::Mewla, CapabilityChain::TopSpeed);
    seat({.tracks = 18, .modes = seed::EveryMode, .stats = 2, .characterUnlocks = true, .startingRacer = num(CharacterId::Dax)}, {Racer, Speed, Speed, Speed});
    // Chooses the last racer of the first row, and lowers this racer's speed by one rank.
    const ProgramEnd end = run(
        {Hub, "VEK_DEV_PAD=hub+150:Z,pause+10:D,20:D,30:D,40:D,50:X,picker+20:T,pause+10:X,picker+20:L,40:S,60:D,75:L,90:T,105:X", "VEK_DEV_EXIT_FRAME=800"});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_EQ(room.storage["vek_character_Player"], num(CharacterId::Mewla)) << log();
    EXPECT_NE(log().find("complete lvl=26 char=7 restoredPos=1"), std::string::npos) << log();
    // Three speed items give three ranks, and one press to the left takes one off, which leaves
    // prog=2.
    EXPECT_NE(log().find("after char=7 prog=2 edit=0 live A=448 S=13520 AS=15020 T=24"), std::string::npos) << log();
}

// Anybody in the room can write the slot's racer, and each swap loads the hub again.
TEST_F(SeedKart, OtherPlayersCantHoldTheHubByChangingTheRacer) {
    seat({.characterUnlocks = true, .startingRacer = num(CharacterId::Dax)}, {Items::racer(RosterSlot::Mewla)});
    ScriptedServer server(room);
    join(server);
    // Sends a message every 5 ms and changes its value after every eighth: 0 for i from 0 to 7,
    // the other racer from 8 to 15, and so on. The thread is declared after the server, so at the
    // end of the test it is stopped and joined before the server goes.
    std::jthread other([&server](const std::stop_token& end) {
        for (int i = 0; !end.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(5)))
            server.sendAll(json::array({{{"cmd", "SetReply"}, {"key", "vek_character_Player"}, {"value", i++ / 8 % 2 ? num(CharacterId::Mewla) : 0}}}).dump());
    });
    const ProgramEnd end = play.play({"VEK_DEV_MODE=adv", "VEK_DEV_NO_PICTURES=1", Hub, "VEK_DEV_EXIT_FRAME=700"});
    EXPECT_EQ(end.status, 0) << end.err;
    // However often the value flips in 700 frames, only one swap may be asked for.
    EXPECT_EQ(timesIn(log(), "[AP CHARSWAP] request"), 1) << log();
}

TEST_F(SeedKart, BankedFruitBuysChecksAtTheSavePoint) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 12}, {});
    room.storage["vek_quenna_banked_v1:6:seed-1:0:1"] = 60;
    // Opens the QUENNA SHOP, chooses the third slot twice, then a slot that is not on sale yet.
    const ProgramEnd end = run({Hub, "VEK_DEV_ROUTE=-13048,7308,250", "VEK_DEV_PAD=menu+20:D,40:X,shop+30:D,50:D,70:X,150:X,200:U,210:U,220:U,240:X,300:T",
                                "VEK_DEV_EXIT_FRAME=1100"});
    EXPECT_EQ(end.status, 0) << end.err;
    // Slots count from 0, so this is the third. Half of these 60 fruit pay for one purchase, as
    // the next test shows, so it isn't a lack of fruit that keeps the second try from buying
    // anything.
    EXPECT_EQ(room.slot(1).checked, std::set<i64>{Loc::shop(0, 2)}) << log();
    EXPECT_EQ(room.storage["vek_quenna_shop_v1:6:seed-1:0:1"].size(), 1u) << log();
}

TEST_F(SeedKart, TwoProgramsOfOneSlotNeverSpendTheSameFruit) {
    seat({.tracks = 18, .modes = seed::EveryMode, .shopSlots = 12}, {});
    room.storage["vek_quenna_banked_v1:6:seed-1:0:1"] = 30;  // enough for only one of the two purchases
    ScriptedServer server(room);
    const PlayFolder other;
    // `row` holds extra steps down. With none the third slot is bought, with two more the fifth,
    // so the two programs compete for the fruit and not for the same goods.
    const auto buy = [&](const PlayFolder& folder, const std::string& row) {
        folder.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}});
        const ProgramEnd end = folder.play({"VEK_DEV_MODE=adv", Hub, "VEK_DEV_ROUTE=-13048,7308,250",
                                            "VEK_DEV_PAD=menu+20:D,40:X,shop+30:D,50:D," + row + "90:X", "VEK_DEV_EXIT_FRAME=1100", "VEK_DEV_NO_PICTURES=1"});
        EXPECT_EQ(end.status, 0) << end.err;
    };
    // A thread copies its arguments, so the folder is passed by reference.
    std::thread second(buy, std::cref(other), "60:D,70:D,");
    buy(play, "");
    // Both programs must have ended before the room is read, or the second purchase could still be
    // on its way.
    second.join();
    const json bought = room.storage["vek_quenna_shop_v1:6:seed-1:0:1"];
    ASSERT_EQ(bought.size(), 1u) << bought;
    // The key of the single purchase is the id of its location. The check must belong to the
    // program whose purchase was entered, whichever of the two that was.
    EXPECT_EQ(room.slot(1).checked, std::set<i64>{std::stoll(bought.begin().key())}) << "who has paid has the goods";
}

TEST_F(SeedKart, UsefulItemsHelpInOneRaceAndNeverAgain) {
    constexpr i64 Shield = 35010117, Mask = 35010118, Invisibility = 35010119;
    seat({.tracks = 1, .itemsanity = true}, {Shield, Mask, Invisibility, Items::weapon(Weapon::Mask)});
    // Drives one more race and tells whether the item's line stands exactly once in the log of all
    // starts so far. An item that was used up in an earlier race and applied again would be found
    // twice.
    const auto applied = [this](const char* name) {
        EXPECT_EQ(run({"VEK_DEV_RACE=3", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_EXIT_FRAME=600"}).status, 0);
        // `all` also has the lines of earlier starts
        const std::string line = std::string("[AP USEFUL] applied ") + name, all = log();
        const std::size_t first = all.find(line);
        return first != all.npos && all.find(line, first + 1) == all.npos;
    };
    // Takes the base's start because the fixture's own would add the adventure mode. It has to
    // come first, while the log can't yet hold a line from a race that uses an item.
    EXPECT_EQ(SeedPlay::run({"VEK_DEV_RACE=3", "VEK_DEV_PLAYERS=2", "VEK_DEV_EXIT_FRAME=600", "VEK_DEV_NO_PICTURES=1"}).status, 0);
    EXPECT_EQ(log().find("[AP USEFUL]"), std::string::npos) << "two friends play outside of the seed";
    EXPECT_TRUE(applied("Invisibility")) << log();
    EXPECT_TRUE(applied("Invincibility Mask")) << log();
    EXPECT_FALSE(applied("Passive Shield")) << "crates give no shields yet";
    // The mask's weapon was given at the start, the shield's was not. Once it is there, the shield
    // that was held back in the race before is applied in the next.
    room.slot(1).items.push_back({.item = Items::weapon(Weapon::Shield), .location = -1, .player = 0, .flags = 1});
    EXPECT_TRUE(applied("Passive Shield")) << log();
}

TEST_F(SeedKart, ALapAndTenFruitAreChecksAndAllFruitIsBanked) {
    seat({.tracks = 18, .modes = seed::EveryMode, .quenna = 2, .laps = true, .shopSlots = 1, .startQuenna = 4}, {Items::id(Items::Quenna10)});
    for (int fruit = 0; fruit < 10; ++fruit)  // the kart starts with these ten fruit
        room.slot(1).items.push_back({.item = Items::id(Items::StartQuenna), .location = -1, .player = 0, .flags = 1});
    const ProgramEnd end = run({"VEK_DEV_RACE=3", "VEK_DEV_LAPS=2", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=50", "VEK_DEV_EXIT_FRAME=2300"});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(room.slot(1).checked.contains(Loc::lap(0))) << log();
    // The kart has ten fruit from the start, so this check doesn't depend on what the autopilot
    // picks up.
    EXPECT_TRUE(room.slot(1).checked.contains(Loc::quenna(0))) << log();
    EXPECT_GE(room.storage["vek_quenna_banked_v1:6:seed-1:0:1"], 10) << log();  // the race may add more
}
