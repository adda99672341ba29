/*
 * Splits a script into chapters, which follow each other, and habits, which repeat beside them.
 * For each frame, `held` first decides whether the next chapter begins, and then joins the buttons
 * of the current chapter with those of the screen's habits.
 */
#include "core/pad_script.h"

#include "core/dev_race.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

// The first chapter waits for no screen, so m_chapters[m_now] exists even for an empty script.
PadScript::PadScript(std::string_view text) : m_chapters{{"", "", 0}} {
    while (!text.empty()) {
        const std::size_t comma = text.find(',');
        std::string_view entry = text.substr(0, comma);
        text = comma == text.npos ? "" : text.substr(comma + 1);
        if (const std::size_t star = entry.find('*'); star != entry.npos) {
            // "results*50:X" gives the press "0:X" and the period 50. A period is at least 1,
            // since `held` divides by it.
            const std::string_view press = entry.substr(std::min(entry.find(':'), entry.size()));
            m_habits.push_back(
                {std::string(entry.substr(0, star)), '0' + std::string(press), std::max(std::atoi(std::string(entry.substr(star + 1)).c_str()), 1)});
            continue;
        }
        if (const std::size_t plus = entry.find('+'); plus != entry.npos) {
            m_chapters.push_back({std::string(entry.substr(0, plus)), "", 0});
            entry.remove_prefix(plus + 1);
        }
        Chapter& chapter = m_chapters.back();
        chapter.presses += std::string(entry) + ',';
        chapter.last = std::atoi(std::string(entry).c_str());
    }
}

std::string_view PadScript::awaited() const { return m_now + 1 < m_chapters.size() ? std::string_view(m_chapters[m_now + 1].screen) : ""; }

bool PadScript::hasCome(std::string_view screen) {
    constexpr int Rested = 10;  // the wait for "rest" ends after this many quiet frames in a row; fewer may only be the pause between two jobs
    if (awaited() == Rest) return m_quietFrames >= Rested;
    // One opening of a screen starts one chapter only. A second chapter for the same screen waits
    // until it opens anew.
    return awaited() == screen && std::exchange(m_isNew, false);
}

int PadScript::held(int frame, std::string_view screen, bool isQuiet) {
    constexpr int PressFrames = 2;
    if (screen != m_screen) {
        m_screen = screen;
        m_screenCame = frame;
        m_isNew = true;
    }
    const bool arePressesDone = frame - m_began >= m_chapters[m_now].last;
    m_quietFrames = isQuiet && arePressesDone ? m_quietFrames + 1 : 0;
    // hasCome uses up m_isNew, so it may be asked only once the presses are done.
    if (arePressesDone && hasCome(screen)) {
        ++m_now;
        m_began = frame;
        m_quietFrames = 0;
    }
    int buttons = DevPad_ParseScript(m_chapters[m_now].presses.c_str(), frame - m_began, PressFrames);
    // With a period of 50, the presses begin 50, 100 and 150 frames after the screen came, not at
    // its opening.
    for (const Habit& habit : m_habits)
        if (const int stands = frame - m_screenCame; habit.screen == screen && stands >= habit.period)
            buttons |= DevPad_ParseScript(habit.press.c_str(), stands % habit.period, PressFrames);
    return buttons;
}
