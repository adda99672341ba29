// Builds a script of button presses for the real program (`VEK_DEV_PAD`).
#pragma once
#include <string>
#include <utility>

// U, D, L, R: directions. X, T, O, S: cross, triangle, circle, square. J, H: L1, R1. Z: start. E: select. A space waits for a screen that slides, a dot until
// no background work is left.
class PadPresses {
public:
    PadPresses& see(const char* screen) {  // the next press waits until this screen has opened and stopped moving
        m_wait = std::string(screen) + "+";
        m_frame = Slide;
        return *this;
    }
    PadPresses& press(const std::string& buttons) {
        for (const char button : buttons) {
            if (button == '.') {
                see("rest");
                continue;
            }
            if (button != ' ') m_script += (m_script.empty() ? "" : ",") + std::exchange(m_wait, "") + std::to_string(m_frame) + ":" + button;
            m_frame += button == ' ' ? Slide : Tap;
        }
        return *this;
    }
    PadPresses& hold(char button, int frames) {
        press(std::string(1, button));
        m_script += ':' + std::to_string(frames);
        m_frame += frames;
        return *this;
    }
    PadPresses& whenever(const char* screen, char button) {  // presses the button every 50 frames while this screen is open
        m_habits += ',' + std::string(screen) + "*50:" + button;
        return *this;
    }
    std::string variable() const { return "VEK_DEV_PAD=" + m_script + m_habits; }

private:
    static constexpr int Tap = 4, Slide = 13;  // `Tap`: frames from one press to the next; `Slide`: frames to wait for a screen that slides
    int m_frame = 0;
    std::string m_script, m_wait, m_habits;
};
