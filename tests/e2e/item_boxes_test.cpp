// What a seed puts onto the tracks, taken in the real program: item boxes and letters, each once.
#include "ap/runtime/box_placements.h"
#include "core/ids/archive.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/play_folder.h"
#include "tests/support/test_level.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace ids;

namespace {
constexpr int Boxes = 6;

class ItemBoxes : public testing::Test {
protected:
    PlayFolder play;
    ScriptedRoom room;

    void seat(const seed::Switches& switches) {
        const seed::Made made = seed::Make(switches);
        seed::Seat(room, made, seed::Place(made));
    }
    // On the way of the autopilot, which follows the first lane.
    void placeOnLane(int level) {
        const LevelHeader* const header = TestLevel_Load(Archive::level(level) + 1);
        const NavPath& lane = *header->lanes[0];
        std::ofstream file(play / BoxFileName);
        for (int i = 1; i <= Boxes; ++i) {
            const SVec3& at = reinterpret_cast<const NavFrame*>(&lane + 1)[lane.frameCount * i / (Boxes + 1)].position;
            file << "{\"level_id\": " << level << ", \"pos\": [" << at.x << ", " << at.y << ", " << at.z << "], \"rot_y\": 0}\n";
        }
    }
    ProgramEnd race(std::vector<std::string> variables) {
        ScriptedServer server(room);
        play.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}});
        const std::string always[] = {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=50", "VEK_DEV_NO_ITEMS=1"};
        variables.insert(variables.end(), std::begin(always), std::end(always));
        return play.play(variables);
    }
    std::set<i64> boxesOf(int level) const {
        std::set<i64> all;
        for (int spot = 1; spot <= Boxes; ++spot) all.insert(Loc::box(LevelTable[std::size_t(level)].apTrack, spot));
        return all;
    }
    std::set<i64> checkedBoxes() {
        std::set<i64> boxes;
        for (const i64 location : room.slot(1).checked)
            if (location >= Loc::box(0, 1) && location <= Loc::box(17, 15)) boxes.insert(location);
        return boxes;
    }
};
}  // namespace

TEST_F(ItemBoxes, AreTakenOnceByWhoDrivesThroughThem) {
    seat({.tracks = 18, .modes = seed::EveryMode, .boxes = 15});
    placeOnLane(0);
    const ProgramEnd first = race({"VEK_DEV_LAPS=1", "VEK_DEV_EXIT_FRAME=1500"});
    EXPECT_EQ(first.status, 0) << first.err;
    EXPECT_EQ(checkedBoxes(), boxesOf(0)) << play.read("vek-ap.log");
    race({"VEK_DEV_LAPS=1", "VEK_DEV_EXIT_FRAME=400"});
    EXPECT_NE(play.read("vek-ap.log").rfind("0 of 6 placement(s) standing"), std::string::npos) << play.read("vek-ap.log");
    for (const auto& [location, times] : room.checkCount) EXPECT_EQ(times, 1) << location;
}
