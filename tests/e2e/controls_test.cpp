// The pages for the controls, with two identical gamepads.
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

TEST(ControlsPages, EveryPageDoesWhatItShows) {
    const PlayFolder play;
    play.stage({{"pads", {"Stick", "Stick"}}});
    PadPresses pad;
    pad.see("title").press("Z").see("menu").press(" ").see("options").press("DDDDDDX");  // opens the controls page
    pad.press("DX").press("XUX");                                                        // player 2 gets the second gamepad
    pad.press("UUU").hold('R', 40).press("DX");                                          // changes the dead zone and turns on modern steering
    pad.press("H XO H XT J JJ XS O");                                                    // opens the lists of devices of players 3, 4 and 1
    pad.press("DDDX D X O");                                                             // opens the AP shortcuts and chooses "Restore Defaults"
    pad.press("T T");
    const ProgramEnd end = play.play({pad.variable(), "VEK_DEV_OPTIONS=1", "VEK_DEV_EXIT_AFTER_PAD=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    const std::string file = play.read("controls.ini");
    EXPECT_NE(file.find("player1 = auto\n"), file.npos) << file;
    EXPECT_NE(file.find("#2\nplayer3 = auto\nplayer4 = auto\n"), file.npos) << file;
    EXPECT_NE(file.find("deadzone = 70\nsteering = modern\n"), file.npos) << file;
}
