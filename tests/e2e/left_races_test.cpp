// A race that the player leaves is over with all that it began: the next one is driven as in a fresh program.
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>

TEST(LeftRaces, ARaceAfterATimeTrialThatWasQuitIsDrivenToItsEnd) {
    const PlayFolder play;
    const std::string quit = "race+100:Z,pause+10:D,14:D,18:D,22:D,26:D,30:X";
    const std::string arcade = "menu+30:D,40:D,50:X,70:X,90:X,110:X,130:X,racers+15:X,tracks+20:X,40:X";
    const ProgramEnd end = play.play({"VEK_DEV_MODE=tt", "VEK_DEV_RACE=3", "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_NO_PICTURES=1",
                                      "VEK_DEV_PAD=" + quit + "," + arcade + ",results+60:X", "VEK_DEV_EXIT_AFTER_PAD=1"});
    EXPECT_EQ(end.status, 0) << end.err;
}
