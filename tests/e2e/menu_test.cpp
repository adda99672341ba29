// A pad goes through the menus of the real program. Where a way in or back were broken, the presses behind it would end up elsewhere.
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>

namespace {
constexpr int Tap = 4, Slide = 13;  // frames until the next press counts

// U D L R directions, X confirms, T goes back, Z is start, J and H are L1 and R1; a space waits for a screen that slides.
class PadScript {
public:
    explicit PadScript(int frame) : m_frame(frame) {}
    PadScript& press(const std::string& buttons) {
        for (const char button : buttons) {
            if (button != ' ') m_script += (m_script.empty() ? "" : ",") + std::to_string(m_frame) + ":" + button;
            m_frame += button == ' ' ? Slide : Tap;
        }
        return *this;
    }
    PadScript& wait(int frames) {
        m_frame += frames;
        return *this;
    }
    std::string variable() const { return "VEK_DEV_PAD=" + m_script; }
    std::string exitFrame() const { return "VEK_DEV_EXIT_FRAME=" + std::to_string(m_frame); }

private:
    int m_frame;
    std::string m_script;
};
}  // namespace

TEST(Menus, EveryEntryLeadsBackAndARaceStartsAndPauses) {
    PadScript pad(30);
    pad.press("Z ");                                   // the show is over
    pad.press("X T X X ").wait(90);                    // adventure and back; an empty one begins in the garage
    pad.press("X  DDRRX").press("ZZ ");                // a racer, a name, then cancel
    pad.press(" T ").wait(90).press("Z ");             // back to the title
    pad.press("DXDTDX");                               // time trial and back, arcade
    pad.press("DXXDTTUXDTT");                          // cup, players, difficulty and back; single race
    pad.press("DXX  T  ");                             // versus: two players, their racers
    pad.press("DXDT");                                 // battle
    pad.press("DX RDT  ");                             // high scores
    pad.press("DX XDRT DDXRT DDDXXDXT");               // options: pages, settings, cheats
    pad.press("DXXHXDTTT DDDDXTDDXJJTT ");             // a player's device, backups, mods
    pad.press("UUUU").press("XXXDX ").press("RX   ");  // arcade, single race, one player, medium; the second racer
    pad.press("DXRX ").wait(120);                      // the track below the first one, four laps
    pad.press("Z ").press("DDDX").wait(60);            // pause: select track
    pad.press(" T  T  ");                              // back through the racers to the main menu
    const ProgramEnd end = PlayFolder().play({pad.variable(), pad.exitFrame()});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_EQ(end.loads("ridge"), 1) << end.out;
    EXPECT_EQ(end.loads("garage"), 1) << end.out;
    EXPECT_EQ(end.loads("screen1"), 3) << end.out;
}
