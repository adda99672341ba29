// Two programs play randomly in one room, and must agree with the room at the end. VEK_ROOM_MINUTES sets the minutes of game time.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "core/ids/progress.h"
#include "tests/support/held_port.h"
#include "tests/support/saved_adventure.h"
#include "tests/support/seed_play.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <random>
#include <sstream>

namespace fs = std::filesystem;
using namespace ids;
using nlohmann::json;

namespace {
// Lets two programs play at the same time against one scripted room, in sittings during which
// items arrive, connections drop and programs may be killed. Afterwards both visit the hub
// undisturbed, and their state files and remembered checks are compared with the room. The room
// and the two folders last through the whole test, while each sitting has a server of its own on
// the same port. seat must come first, since it fills the room and writes its address into both
// folders.
class SharedEvening : public testing::TestWithParam<int> {  // parameter: number of slots; 1: both programs play the same slot
protected:
    static constexpr const char* Names[] = {"Player", "Other"};
    static constexpr int FramesOfMinute = 1800, LongestSitting = 3 * FramesOfMinute;
    ScriptedRoom room;
    PlayFolder folders[2];
    seed::Made made = seed::Make({.random = 2,
                                  .tracks = 18,
                                  .modes = seed::EveryMode,
                                  .gemCups = 5,
                                  .arenas = 4,
                                  .bosses = seed::Bosses{},
                                  .podiumRungs = 31,
                                  .quenna = 2,
                                  .shopSlots = 5,
                                  .traps = 30});
    // A fixed start value gives the same draws in every run, as long as only the test's own thread
    // draws from it.
    std::minstd_rand dice{7};
    const HeldPort port;  // keeps the room's address the same when its server starts anew

    // Counts from 0, while the room's slots count from 1. With one slot both players get 0, with
    // two they get 0 and 1.
    int slotOf(int player) const { return std::min(player, GetParam() - 1); }
    // Gives 0 to count - 1, so count must not be 0.
    int draw(int count) { return int(dice() / 7 % u32(count)); }

    void seat() {
        room.keepCommands = false;
        for (int slot = 0; slot < GetParam(); ++slot) seed::Seat(room, made, seed::Place(made, u32(slot)), slot + 1, Names[slot]);
        // Spreads the items over the slots by location number. With two slots, location 4 goes to
        // slot 1 and location 5 to slot 2, so that players find items for each other; with one
        // slot all go to slot 1.
        for (auto& [location, item] : room.placed) item.player = 1 + int(location) % GetParam();
        // Started only for its address, which stays valid for the later servers because the port
        // is held.
        const ScriptedServer server(room, port.number());
        for (int player = 0; player < 2; ++player) {
            Adventure_Save(folders[player]);
            Adventure_BindRoom(folders[player], server.address(), Names[slotOf(player)]);
            folders[player].stage({{"room", {{"address", server.address()}, {"player", Names[slotOf(player)]}}}});
        }
    }

    std::future<void> play(int player, int frames, bool isKilled) {
        constexpr int Tracks = 16, Hub0 = 26, Hubs = 5;
        // Two of three draws give a track from 0 to 15, the others a hub from 26 to 30.
        const int level = draw(3) ? draw(Tracks) : Hub0 + draw(Hubs);
        std::vector<std::string> variables = {"VEK_DEV_RANDOM=" + std::to_string(1 + draw(100000)),
                                              "VEK_DEV_MODE=adv",
                                              "VEK_DEV_RACE=" + std::to_string(level),
                                              "VEK_DEV_EXIT_FRAME=" + std::to_string(frames),
                                              "VEK_DEV_LAPS=1",
                                              "VEK_DEV_BOT_SPEED=40",
                                              "VEK_DEV_NO_PICTURES=1"};
        // The arguments and the number of looks are drawn here, on the calling thread, before the
        // new one starts. Drawing inside would let two threads use the dice at once.
        return std::async(std::launch::async, [this, player, isKilled, looks = 20 + draw(200), variables = std::move(variables)]() mutable {
            // Ends the program from outside after 21 to 220 looks, so its exit status says nothing
            // and isn't checked.
            if (isKilled) return folders[player].playUntil([&] { return --looks < 0; }, variables);
            const ProgramEnd end = folders[player].play(variables);
            EXPECT_EQ(end.status, 0) << end.out << end.err;
        });
    }
    void sit(int frames) {
        ScriptedServer server(room, port.number());
        // Messages come at different moments in each run, so drawing from the dice there would
        // also change the draws that follow in the test.
        std::minstd_rand others(u32(draw(1000)));  // random numbers for the server's thread
        // Must be set before the programs start, as their first messages already count.
        server.afterMessage = [&] {
            const auto pick = [&](std::size_t count) { return std::size_t(others() / 7) % count; };
            // About one message in ten brings a random item of the pool to a random slot, and one
            // in fifty cuts all connections.
            if (pick(10) == 0) server.giveItem(1 + int(pick(std::size_t(GetParam()))), {made.pool[pick(made.pool.size())].id, -1, 0, 1});
            if (pick(50) == 0) server.dropAll();
        };
        // Each program has a chance of one in four to be killed.
        const std::future<void> both[] = {play(0, frames, draw(4) == 0), play(1, frames, draw(4) == 0)};
        // The server and its random numbers are used until both programs have ended, so the
        // function must not return earlier.
        for (const auto& one : both) one.wait();
    }

    void visitHub(int player) {
        const ProgramEnd end = folders[player].play({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_EXIT_FRAME=900", "VEK_DEV_NO_PICTURES=1"});
        EXPECT_EQ(end.status, 0) << end.out << end.err;
    }
    void expectTracker(int player) {
        const ScriptedSlot& slot = room.slot(slotOf(player) + 1);
        const json told = json::parse(folders[player].read("ap-state.json"));
        int checked = 0;
        for (int bit = 0; bit < RewardBit::Count; ++bit) checked += int(slot.checked.count(Loc::ofRewardBit(bit)));
        // Only locations with a reward bit are counted, so the room may hold more checks than this
        // number.
        EXPECT_EQ(told["locations_checked"], checked);
        i64 item = Items::id(Items::Trophy);
        // The item number rises with each name, so the names must stay in the order of their ids,
        // beginning with the trophy.
        for (const char* const name : {"Trophy", "Sapphire Relic", "Gold Relic", "Platinum Relic"})
            EXPECT_EQ(told["received_items"][name], std::ranges::count(slot.items, item++, &ScriptedItem::item)) << name;
        EXPECT_EQ(told["received_items"]["Key"], std::ranges::count(slot.items, Items::id(Items::Key), &ScriptedItem::item));
    }
    void expectFiles(int player) {
        const ScriptedSlot& slot = room.slot(slotOf(player) + 1);
        int files = 0;
        for (const auto& file : fs::recursive_directory_iterator(folders[player] / "")) {
            const std::string path = file.path().string();
            // The folder itself may remain, but a file in it is a check that has not reached the
            // room.
            EXPECT_TRUE(path.find("ap-pending-checks/") == path.npos || file.is_directory()) << path << " still waits";
            if (path.find("ap-room-memory/") == path.npos) continue;
            ++files;
            std::istringstream lines(folders[player].read(fs::relative(file.path(), folders[player] / "").string()));
            for (std::string line; std::getline(lines, line);)
                EXPECT_TRUE(!line.starts_with("check ") || slot.checked.contains(std::atoll(line.c_str() + 6))) << line;
        }
        // Each folder was bound to one room and one player, so a second file would mean that the
        // program took them for another.
        EXPECT_EQ(files, 1);
    }
};
}  // namespace

TEST_P(SharedEvening, EndsWithTheSameProgressInBothPrograms) {
    const char* const minutes = std::getenv("VEK_ROOM_MINUTES");
    seat();
    std::vector<ScriptedRoom::Save> saves;
    int sittings = 0;
    // Four minutes are 7200 frames, played as sittings of 5400 and 1800. The usual single minute
    // is one sitting of 1800.
    for (int left = (minutes ? std::atoi(minutes) : 1) * FramesOfMinute; left > 0; left -= LongestSitting, ++sittings) {
        if (!saves.empty() && draw(4) == 0) room.setBack(saves.back());
        sit(std::min(left, LongestSitting));
        saves.push_back(room.save());
    }
    // This server has no afterMessage, so nothing new is given and no connection is cut while the
    // programs catch up.
    const ScriptedServer server(room, port.number());
    for (int round = 0; round < 2; ++round)  // twice, so that the first program also gets what the second one has sent
        for (int player = 0; player < 2; ++player) visitHub(player);
    for (int player = 0; player < 2; ++player) {
        SCOPED_TRACE(player);
        expectTracker(player);
        expectFiles(player);
    }
    for (int slot = 1; slot <= GetParam(); ++slot)
        std::printf("slot %d: %zu checks, %zu items\n", slot, room.slot(slot).checked.size(), room.slot(slot).items.size());
}

INSTANTIATE_TEST_SUITE_P(InOneRoom, SharedEvening, testing::Values(1, 2));
