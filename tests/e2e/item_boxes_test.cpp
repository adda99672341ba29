// Item boxes and letters of a seed, and boxes that an author places.
#include "ap/runtime/box_placements.h"
#include "core/ids/archive.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/model.h"
#include "tests/support/seed_play.h"
#include "tests/support/test_level.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>
#include <numbers>

using namespace ids;

namespace {
// Plays races against a scripted room and checks which locations the program reports there. A test
// first calls seat() to describe the seed, then starts the program through race(), and afterwards
// reads the checked locations of slot 1 and the log. Programs started in one test share the room
// and the play folder, which lets a test compare two runs. The last test has no seat and looks at
// the file that the author mode exports instead.
class ItemBoxes : public SeedPlay {
protected:
    // Returns the VEK_DEV switch that starts the race in front of an object with this model.
    static std::string beforeObject(int level, int model) {
        // This is the distance between the start and the object, in level units, measured back
        // along the driving direction.
        constexpr double Before = 300;
        const LevelHeader* const header = TestLevel_Load(Archive::level(level) + 1);
        const std::span objects(header->instances.get(), header->instanceCount);
        // The level must hold an object of this model, since the result is used without a test for
        // the end.
        const SVec3 at = std::ranges::find_if(objects, [model](const InstanceDef& object) { return object.model && object.model->id == model; })->position;
        const NavPath& lane = *header->lanes[0];
        // The frames lie in memory directly behind the path's header, so the first one is at &lane
        // + 1.
        const std::span frames(reinterpret_cast<const NavFrame*>(&lane + 1), std::size_t(lane.frameCount));
        // Height is left out, so the nearest frame is chosen as seen from above.
        const auto distance = [&at](const NavFrame& frame) { return std::hypot(frame.position.x - at.x, frame.position.z - at.z); };
        // The nearest frame of the first lane gives the driving direction at the object. Frames
        // store the yaw in steps of 16, and a full turn is 4096 here: a frame yaw of 64 becomes
        // 1024, which is a quarter turn.
        const int yaw = std::ranges::min_element(frames, {}, distance)->yaw * 16;
        const double angle = yaw * std::numbers::pi / 2048;
        const auto text = [](double value) { return std::to_string(int(value)) + ','; };
        // With the object at 1000,50,2000 and a yaw of 1024, sine is 1 and cosine 0, so the result
        // is VEK_DEV_WARP=700,50,2000,1024. Coordinates are cut to whole numbers.
        return "VEK_DEV_WARP=" + text(at.x - Before * std::sin(angle)) + text(at.y) + text(at.z - Before * std::cos(angle)) + std::to_string(yaw);
    }
    ProgramEnd race(std::vector<std::string> variables) {
        const std::string always[] = {"VEK_DEV_MODE=adv", "VEK_DEV_BOT_SPEED=50", "VEK_DEV_NO_ITEMS=1", "VEK_DEV_NO_PICTURES=1"};
        variables.insert(variables.end(), std::begin(always), std::end(always));
        return run(variables);
    }
    static std::set<i64> allBoxes() {
        std::set<i64> all;
        // Spots count from 1, so the loop includes BoxesOnWay itself.
        for (int spot = 1; spot <= BoxesOnWay; ++spot) all.insert(Loc::box(LevelTable[0].apTrack, spot));
        return all;
    }
    // Filters by the range from box 1 of track 0 to box 15 of track 17, which fits a seat of 18
    // tracks with 15 boxes. Locations outside it, which the same race may check as well, don't
    // disturb the comparison.
    std::set<i64> checkedBoxes() {
        std::set<i64> boxes;
        for (const i64 location : room.slot(1).checked)
            if (location >= Loc::box(0, 1) && location <= Loc::box(17, 15)) boxes.insert(location);
        return boxes;
    }
};
}  // namespace

TEST_F(ItemBoxes, AreTakenOnceAndStayAwayAfterARestoredState) {
    seat({.tracks = 18, .modes = seed::EveryMode, .boxes = 15});
    placeBoxesOnWay();
    // The state saved at frame 320 is what the second run loads at its frame 200.
    const ProgramEnd first = race({"VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_LAPS=1", "VEK_DEV_SAVE_STATE=320", "VEK_DEV_EXIT_FRAME=1000"});
    EXPECT_EQ(first.status, 0) << first.err;
    EXPECT_EQ(checkedBoxes(), allBoxes()) << log();

    const ProgramEnd second = race({"VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_LAPS=1", "VEK_DEV_LOAD_STATE=200", "VEK_DEV_EXIT_FRAME=700"});
    EXPECT_TRUE(second.said("[VEK State] loaded quick state")) << second.out;
    const std::string log = this->log();
    const std::string others = std::to_string(BoxesOfTrack - BoxesOnWay) + " of " + std::to_string(BoxesOfTrack) + " placement(s) standing";
    const std::size_t before = log.find(others);
    // The text must occur twice. If it is missing altogether, before is npos and before + 1 wraps
    // to 0, so this search covers the whole log again and fails as well.
    EXPECT_NE(log.find(others, before + 1), std::string::npos) << "before the state was restored, and after it\n" << log;
    // Equality of the sets wouldn't show a box that is reported again after the state is restored,
    // so the number of reports is compared too.
    for (const auto& [location, times] : room.checkCount) EXPECT_EQ(times, 1) << location;
}

TEST_F(ItemBoxes, ALetterIsACheckOnceItsItemIsThere) {
    const int level = LevelOfApTrack[0];
    const i64 letter = Loc::letter(0, 0);
    seat({.tracks = 1, .modes = seed::Trophy | seed::Vek, .vekFirst = true, .letters = 2});
    // Both runs use the same switches, so they drive the same way and the item in the room makes
    // the difference.
    const std::vector<std::string> throughThePad = {"VEK_DEV_RACE=26", "VEK_DEV_ROUTE=-3748,6108,500", "VEK_DEV_PAD=race+1:X:150",
                                                    beforeObject(level, Model::LetterV), "VEK_DEV_EXIT_FRAME=1000"};
    // Takes the letter's item out of what the seat has given, so that the first drive passes the
    // letter without it.
    std::erase_if(room.slot(1).items, [](const ScriptedItem& item) { return item.item == Items::letter(0, 0); });
    race(throughThePad);
    EXPECT_FALSE(room.slot(1).checked.contains(letter)) << log();
    room.slot(1).items.push_back({.item = Items::letter(0, 0), .location = -1, .player = 0, .flags = 1});
    race(throughThePad);
    EXPECT_TRUE(room.slot(1).checked.contains(letter)) << log();
}

// Turns on the author mode, adds two boxes, moves another one, and exports all of them.
TEST_F(ItemBoxes, AnAuthorPutsThemDownWhileHeDrives) {
    std::ofstream(play / "ap-config.txt") << "slot=Ann\n";
    const ProgramEnd end = play.play({"VEK_DEV_OPTIONS=1", "VEK_DEV_NO_PICTURES=1",
                                      "VEK_DEV_PAD=options+20:U,30:U,40:X,60:D,70:D,80:X,110:T,140:T,menu+40:D,60:X,120:X,180:X,240:X,300:X,"
                                      "race+10:X:50,80:E,100:X:30,150:E,200:EO,215:EX,230:U,260:ET",
                                      "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_EXIT_FRAME=1500"});
    EXPECT_EQ(end.status, 0) << end.out;
    const std::string handedIn = play.read("box-submissions/retail-MARLIN_BAY.json"), log = this->log();
    // One brace opens the document and one opens each of the 17 boxes. The count holds only while
    // a box contains no nested object.
    EXPECT_EQ(std::ranges::count(handedIn, '{'), 1 + 17) << log;
    EXPECT_NE(log.find("selected box 1 of 17"), std::string::npos) << log;
    EXPECT_FALSE(std::filesystem::exists(play / BoxFileName)) << "the players' own file is left alone";
}
