// Presses buttons by a developer's script, a list of entries with commas between them. "30:Z": Z for 2 frames, from frame 30 on. "menu+10:X:3": waits for the
// screen "menu", counts frames anew from then on, and presses X for 3 frames from frame 10 on. "results*50:X": X every 50 frames while the screen "results" is
// open. "rest+5:X": waits for the end of all background work in place of a screen.
#pragma once
#include <string>
#include <string_view>
#include <vector>

class PadScript {
public:
    explicit PadScript(std::string_view text);
    // the buttons that are held in this frame, in the bits of `DevPad_ParseScript`; call once a frame. isQuiet: nothing works in the background
    int held(int frame, std::string_view screen, bool isQuiet = false);
    std::string_view awaited() const;  // screen that the script waits for; may be "rest"; empty: none
    bool isOver(int frame) const { return awaited().empty() && frame - m_began > m_chapters[m_now].last; }
    int framesWaited(int frame) const { return awaited().empty() ? 0 : frame - m_began; }

private:
    static constexpr std::string_view Rest = "rest";
    struct Chapter {
        std::string screen, presses;
        int last;  // frame of the last press; the script doesn't look for the next screen before then
    };
    struct Habit {
        std::string screen, press;
        int period;
    };
    std::vector<Chapter> m_chapters;
    std::vector<Habit> m_habits;
    std::size_t m_now = 0;
    int m_began = 0, m_screenCame = 0, m_quietFrames = 0;
    std::string m_screen;
    bool m_isNew = false;  // set when a screen opens, and cleared when a Chapter begins with this screen

    bool hasCome(std::string_view screen);
};
