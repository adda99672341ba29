// Watches a recorded race from the menu.
#include "core/ids/level.h"
#include "tests/support/recorded_race.h"

#include <cstdio>
#include <gtest/gtest.h>

static constexpr i32 Track = ids::Level::MarlinBay;  // the first track in the menu's list, so the presses below needn't move to it

TEST(Ghosts, ARecordedRaceIsWatchedFromTheMenu) {
    const PlayFolder play;
    RecordedRace_AddGhost(play, Track, 100000);
    RecordedRace_Add(play, Track, RecordedRace_AddGhost(play, Track, 200000));
    // The first ghost has no recording and is refused, the second one is shown. VEK_DEV_AUTOPILOT saves time here: with it, unseen frames aren't drawn.
    const ProgramEnd end = play.play({"VEK_DEV_AUTOPILOT=2", "VEK_DEV_PAD=30:Z,50:D,56:X,64:D,68:D,72:X,95:X,120:X,127:R,132:X", "VEK_DEV_RESULTS=results.csv",
                                      "VEK_DEV_RESULTS_MS=2000", "VEK_DEV_EXIT_FRAME=500"});
    EXPECT_EQ(end.status, 0) << end.err;
    int lap = -1, toFinish = 0, length = 0;
    const std::string results = play.read("results.csv");
    ASSERT_EQ(std::sscanf(results.c_str(), "%*[^\n] 0,%*d,%*d,%d,%d,%d", &lap, &toFinish, &length), 3) << results << end.out;
    EXPECT_LT(toFinish, length - 500) << "it has not left the start line";
}
