// Progress in one room must not appear in another.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/support/pad_presses.h"
#include "tests/support/saved_adventure.h"
#include "tests/support/seed_play.h"

using namespace ids;

namespace {
class TwoRooms : public SeedPlay {
protected:
    ScriptedRoom other;

    // The second room gets the smallest seed, so it differs clearly from the large seed that the
    // test seats in the first room.
    TwoRooms() {
        other.seed = "seed-2";
        const seed::Made smallest = seed::Make(seed::Smallest());
        seed::Seat(other, smallest, seed::Place(smallest));
    }
    // Takes the lock because the room's server may be changing checkCount. The limits cover tracks
    // 0 to 17 with boxes 1 to 15, the same numbers that the test seats.
    std::set<i64> boxesIn(ScriptedRoom& of) {
        const std::scoped_lock lock(of.lock);
        std::set<i64> boxes;
        for (const auto& [location, times] : of.checkCount)
            if (location >= Loc::box(0, 1) && location <= Loc::box(17, 15)) boxes.insert(location);
        return boxes;
    }
};
}  // namespace

// The first room ignores the checks. Then the player loads the adventure of the second room.
TEST_F(TwoRooms, HaveNothingOfEachOther) {
    seat({.tracks = 18, .modes = seed::EveryMode, .boxes = 15});
    placeBoxesOnWay();
    // Belongs to the first room only, so it must not become active after the change of rooms.
    give(Trap::item(Trap::IcyRoad));
    // The checks of the first evening stay unanswered, so the program still holds them when it
    // changes rooms. This is when they could leak into the second room.
    room.isDeaf = true;
    // Must run before the adventure is bound, which needs its address.
    ScriptedServer second(other);
    Adventure_Save(play);
    Adventure_BindRoom(play, second.address(), "Player");
    const std::string aWhile(40, ' '), someBoxes(15, ' ');
    PadPresses pad;
    pad.see("race").press(someBoxes + "Z").see("pause").press("DX");
    pad.see("start").press(" ").see("race").press(someBoxes + "Z").see("pause").press("UX");
    pad.see("hub").press(someBoxes + "Z").see("pause").press("UX");
    pad.see("menu").press(" X").see("saves").press("X").see("room").press("X").see("hub").press(aWhile + "U");
    const std::vector<std::string> race = {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_NO_PICTURES=1"};
    std::vector<std::string> evening = race;
    evening.insert(evening.end(), {pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1"});
    const ProgramEnd end = run(evening);
    ASSERT_EQ(end.status, 0) << end.out << end.err;
    const std::string& log = end.err;
    // The last connection is the one to the second room, so it divides the log into the two rooms.
    const std::size_t change = log.rfind("slot connected");
    ASSERT_NE(change, log.npos);
    EXPECT_GE(timesIn(log.substr(0, change), "[AP CHECK] item box"), 2) << log;
    EXPECT_EQ(timesIn(log.substr(0, change), "placement(s) standing"), 2) << "they stand again when the race does\n" << log;
    EXPECT_EQ(timesIn(log.substr(change), "[AP TRAP] active"), 0) << log;
    EXPECT_TRUE(other.checkCount.empty()) << "that of the first room";
    EXPECT_TRUE(room.slot(1).checked.empty());

    room.isDeaf = false;
    // This run has neither autopilot nor button script, so the boxes that now arrive must be those
    // of the first evening.
    run({"VEK_DEV_EXIT_FRAME=400", "VEK_DEV_NO_PICTURES=1"});
    EXPECT_GE(boxesIn(room).size(), 2u) << "they have waited for the room\n" << this->log();
    // Equal sets mean that the room has checked every box it was told of, and nothing but boxes.
    EXPECT_EQ(boxesIn(room), room.slot(1).checked);
}
