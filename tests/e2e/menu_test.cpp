// Goes through the menus of the real program with a pad.
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"
#include "tests/support/saved_adventure.h"

#include <fstream>
#include <gtest/gtest.h>

TEST(Menus, EveryEntryLeadsBackAndARaceStartsAndPauses) {
    PadPresses pad;
    pad.see("title").press("Z");  // opens the main menu
    // opens and leaves the list of saves, then chooses an empty save there
    pad.see("menu").press("X").see("saves").press("T").see("menu").press("X").see("saves").press("X");
    pad.see("room").press("DX");                                          // chooses to play offline
    pad.see("racers").press("X").see("name").press("DDRRX").press("ZZ");  // chooses a racer, types a name, then cancels
    pad.see("racers").press("T").see("title").press("Z");
    pad.see("menu").press("DXDTDX");                                           // opens and leaves time trial, then opens arcade
    pad.press("DXXDTTUXDTT");                                                  // goes to a cup's difficulty, then to a single race's players, and back
    pad.press("DXXX").see("racers").press("T");                                // opens versus with two players, then leaves the choice of racers
    pad.see("menu").press("DXDT");                                             // opens and leaves battle
    pad.press("DX").see("records").press("RDT");                               // opens and leaves the high scores
    pad.see("menu").press("DX").see("options").press("XDRT DDXXRT DDDXXDXT");  // changes settings on two pages, then turns on two cheats
    pad.press("DXXHXDTTT DDDDXTDDXJJTT");                                      // opens a player's list of devices, the backups and the mods
    pad.see("menu").press("UUUU").press("XXXDXX").see("racers").press("RX");   // opens a single arcade race, and chooses the second racer
    pad.see("tracks").press("DXRX");                                           // chooses the second track and four laps
    pad.see("race").press("Z").see("pause").press("DDDX");                     // chooses SELECT TRACK
    pad.see("tracks").press("T").see("racers").press("T").see("menu").press("D");
    const ProgramEnd end = PlayFolder().play({pad.variable(), "VEK_DEV_AUTOPILOT=2", "VEK_DEV_EXIT_AFTER_PAD=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_EQ(end.loads("drains"), 1) << end.out;
    EXPECT_EQ(end.loads("garage"), 1) << end.out;
    EXPECT_EQ(end.loads("screen1"), 3) << end.out;
    EXPECT_FALSE(end.said("no room for")) << end.out;
}

// The program's own texts must never be cut off.
TEST(Menus, HaveRoomForTheirTexts) {
    PadPresses pad;
    pad.see("title").press("Z").see("menu").press("X").see("saves").press("HRX X   HLX X T T");  // copies a save
    pad.press("DX").see("room").press("XT T").see("saves").press("T");                           // opens the connection page of an empty save
    pad.see("menu").press("DDDDDDX").see("options");
    for (int i = 0; i < 13; ++i) pad.press("X DDDDDDDDDDDDD T D");  // opens every page and moves down its rows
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
