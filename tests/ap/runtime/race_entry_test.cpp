// Tests which laps and time limits races have with a seed.
#include "ap/runtime/race_entry.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "core/ids/level.h"
#include "tests/ap/runtime/seeded_game.h"

using namespace ids;

// Requests levels and calls the feature's hooks by hand, then reads the laps, the time limit and
// the won legs: first for a cup race, then for two plain levels after it.
extern const ApFeature ApRaceEntry;

TEST_F(SeededGame, ACupHasItsLapsAndTheNextRaceTheUsualOnes) {
    seat({.tracks = 0, .gemCups = 5, .shortCups = true});
    join();
    GameState& game = Game();
    RaceEntry_OnLevelRequest(RaceEntry_Start(*std::ranges::find_if(ContentPlan_Get().pads, &PlanPad::isCup), 0));
    ApRaceEntry.levelLoaded(game);
    EXPECT_EQ(game.lapCount, 1);
    EXPECT_FALSE(RaceEntry_CountWonLeg());
    EXPECT_NE(RaceEntry_Current()->wonLegs, 0u);
    ApRaceEntry.stateRestored(game);
    EXPECT_EQ(RaceEntry_Current()->wonLegs, 0u) << "the leg is being raced again";

    RaceEntry_OnLevelRequest(Level::DriftwoodShore);
    game.gameMode |= GameMode::Crystal;
    // Wrong on purpose: each level loaded below has to overwrite it, the first with 172800 and the
    // second with 48000.
    game.timeLimit = 1;
    ApRaceEntry.levelLoaded(game);
    EXPECT_EQ(game.lapCount, 3);
    EXPECT_EQ(game.timeLimit, 3 * 60 * 960);
    game.levelId = Level::CellarWorks;
    ApRaceEntry.levelLoaded(game);
    EXPECT_EQ(game.timeLimit, 50 * 960);
}
