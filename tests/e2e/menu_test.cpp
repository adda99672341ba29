// A pad goes through the menus of the real program. Where a way in or back were broken, the presses behind it would end up elsewhere.
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"
#include "tests/support/saved_adventure.h"

#include <fstream>
#include <gtest/gtest.h>

TEST(Menus, EveryEntryLeadsBackAndARaceStartsAndPauses) {
    PadPresses pad;
    pad.see("title").press("Z");                                                                        // the show is over
    pad.see("menu").press("X").see("saves").press("T").see("menu").press("X").see("saves").press("X");  // adventure and back; an empty one begins in the garage
    pad.see("room").press("DX");                                                                        // it has no room: play offline
    pad.see("racers").press("X").see("name").press("DDRRX").press("ZZ");                                // a racer, a name, then cancel
    pad.see("racers").press("T").see("title").press("Z");                                               // back to the title
    pad.see("menu").press("DXDTDX");                                                                    // time trial and back, arcade
    pad.press("DXXDTTUXDTT");                                                                           // cup, players, difficulty and back; single race
    pad.press("DXXX").see("racers").press("T");                                                         // versus: two players, classic, their racers
    pad.see("menu").press("DXDT");                                                                      // battle
    pad.press("DX").see("records").press("RDT");                                                        // high scores
    pad.see("menu").press("DX").see("options").press("XDRT DDXXRT DDDXXDXT");                           // options: pages, settings, cheats
    pad.press("DXXHXDTTT DDDDXTDDXJJTT");                                                               // a player's device, backups, mods
    pad.see("menu").press("UUUU").press("XXXDXX").see("racers").press("RX");       // arcade, single race, one player, medium, classic; the second racer
    pad.see("tracks").press("DXRX");                                               // the track below the first one, four laps
    pad.see("race").press("Z").see("pause").press("DDDX");                         // pause: select track
    pad.see("tracks").press("T").see("racers").press("T").see("menu").press("D");  // back through the racers to the main menu
    const ProgramEnd end = PlayFolder().play({pad.variable(), "VEK_DEV_AUTOPILOT=2", "VEK_DEV_EXIT_AFTER_PAD=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_EQ(end.loads("drains"), 1) << end.out;
    EXPECT_EQ(end.loads("garage"), 1) << end.out;
    EXPECT_EQ(end.loads("screen1"), 3) << end.out;
    EXPECT_FALSE(end.said("no room for")) << end.out;
}

// What the program itself says is never cut.
TEST(Menus, HaveRoomForTheirTexts) {
    PadPresses pad;
    pad.see("title").press("Z").see("menu").press("X").see("saves").press("HRX X   HLX X T T");  // copies a save, and is asked before it replaces one
    pad.press("DX").see("room").press("XT T").see("saves").press("T");                           // the connection of an empty one
    pad.see("menu").press("DDDDDDX").see("options");
    for (int i = 0; i < 13; ++i) pad.press("X DDDDDDDDDDDDD T D");  // each of the pages, with all that its rows say
    pad.press("T").see("menu").press("DDX").see("solo").press("T");
    for (const char* const shape : {"0", "1"}) {
        const PlayFolder play;
        Adventure_Save(play);
        std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\naspect_ratio=" << shape << '\n';
        const ProgramEnd end = play.play({pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1"});
        EXPECT_EQ(end.status, 0) << end.out << end.err;
        EXPECT_FALSE(end.said("no room for")) << end.out;
    }
}
