// A pad goes through the menus of the real program. Where a way in or back were broken, the presses behind it would end up elsewhere.
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>
#include <utility>

namespace {
constexpr int Tap = 4, Slide = 13;  // frames until the next press counts

// U D L R directions, X confirms, T goes back, Z is start, J and H are L1 and R1; a space waits for a screen that slides.
class PadScript {
public:
    PadScript& see(const char* screen) {  // waits until it has come and stands; the program says which one did not
        m_wait = std::string(screen) + "+";
        m_frame = Slide;
        return *this;
    }
    PadScript& press(const std::string& buttons) {
        for (const char button : buttons) {
            if (button != ' ') m_script += (m_script.empty() ? "" : ",") + std::exchange(m_wait, "") + std::to_string(m_frame) + ":" + button;
            m_frame += button == ' ' ? Slide : Tap;
        }
        return *this;
    }
    std::string variable() const { return "VEK_DEV_PAD=" + m_script; }

private:
    int m_frame = 0;
    std::string m_script, m_wait;
};
}  // namespace

TEST(Menus, EveryEntryLeadsBackAndARaceStartsAndPauses) {
    PadScript pad;
    pad.see("title").press("Z");                                                                        // the show is over
    pad.see("menu").press("X").see("saves").press("T").see("menu").press("X").see("saves").press("X");  // adventure and back; an empty one begins in the garage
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
    EXPECT_EQ(end.loads("ridge"), 1) << end.out;
    EXPECT_EQ(end.loads("garage"), 1) << end.out;
    EXPECT_EQ(end.loads("screen1"), 3) << end.out;
}
