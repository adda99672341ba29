// A player who only follows the tracker: pause, tracker, the first thing that it offers, the race, and again.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/saved_adventure.h"
#include "tests/support/shots.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
constexpr int GoalReached = 30;

class Tracker : public testing::Test {
protected:
    PlayFolder play;
    ScriptedRoom room;
    seed::Made made;

    void seat(const seed::Switches& switches) {
        made = seed::Make(switches);
        seed::Seat(room, made, seed::Place(made));
    }
    bool isGoalTold() {
        const auto told = room.commands("StatusUpdate");
        return std::ranges::any_of(told, [](const auto& command) { return command["status"] == GoalReached; });
    }
    ProgramEnd run(std::vector<std::string> variables) {
        ScriptedServer server(room);
        play.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}});
        variables.insert(variables.end(), {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26"});
        return play.play(variables);
    }
    std::string log() const { return play.read("vek-ap.log"); }
};

struct SeedCase {
    const char* name;
    seed::Switches switches;
};
class FollowedTracker : public Tracker, public testing::WithParamInterface<SeedCase> {};

// The tracker opens where something is to do, on what is of use there.
std::string followTracker(int races) {
    std::string script = "VEK_DEV_PAD=";
    while (races-- > 0) script += "hub+40:Z,70:S,100:X,130:X,results+60:X,120:X,180:X,240:X,";
    return script + "hub+100:Z";
}
}  // namespace

TEST_P(FollowedTracker, LeadsToTheGoal) {
    seat(GetParam().switches);
    run({followTracker(40), "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=50", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_FRAME=60000"});
    EXPECT_TRUE(isGoalTold()) << room.slot(1).checked.size() << " of " << made.checks.size() << " checks\n" << log();
}
INSTANTIATE_TEST_SUITE_P(
    SmallSeeds, FollowedTracker,
    testing::Values(SeedCase{"Races", {.tracks = 3, .modes = seed::Trophy, .padRules = seed::PadRules::Randomized, .padClient = true}},
                    SeedCase{"Relics", {.tracks = 2, .modes = seed::Trophy | seed::Relic, .arenas = 1, .padClient = true}},
                    SeedCase{"Bosses", {.tracks = 8, .modes = seed::Trophy, .bosses = seed::Bosses{.zyroxGoal = 3, .required = 1}, .padClient = true}}),
    [](const auto& info) { return std::string(info.param.name); });
