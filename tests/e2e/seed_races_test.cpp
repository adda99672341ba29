// Races of a made seed in the real program: what each of them tells the room.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "core/ids/progress.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
class SeedRaces : public testing::Test {
protected:
    PlayFolder play;
    ScriptedRoom room;
    seed::Made made;

    void seat(const seed::Switches& switches) {
        made = seed::Make(switches);
        seed::Seat(room, made, seed::Place(made));
    }
    void give(i64 item, int count) {
        while (count-- > 0) room.slot(1).items.push_back({.item = item, .location = -1, .player = 0, .flags = 1});
    }
    ProgramEnd run(std::vector<std::string> variables) {
        ScriptedServer server(room);
        play.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}});
        const std::string always[] = {"VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=50", "VEK_DEV_NO_PICTURES=1"};
        variables.insert(variables.end(), std::begin(always), std::end(always));
        return play.play(variables);
    }
};
constexpr const char* Results = "VEK_DEV_PAD=1100:X,1160:X,1220:X";
}  // namespace

TEST_F(SeedRaces, AWonRaceSendsItsCheckAlsoWhenAnItemHasSetItsReward) {
    seat({.tracks = 18, .modes = seed::EveryMode, .podiumRungs = 31});
    give(Items::id(Items::Trophy), 16);
    const ProgramEnd end = run({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=0", Results, "VEK_DEV_EXIT_FRAME=1500"});
    EXPECT_EQ(end.status, 0) << end.err;
    std::set<i64> expected = {Loc::trophy(7)};
    for (int rung = 0; rung < 5; ++rung) expected.insert(Loc::podium(7, rung));
    EXPECT_EQ(room.slot(1).checked, expected);
}
