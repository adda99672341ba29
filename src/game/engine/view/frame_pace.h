// Begins each frame as late as its picture allows, so that what the player presses is seen soon.
#pragma once
#include "core/types.h"
#include <array>

void FramePace_Begin();  // call before the pads are read
void FramePace_Show();   // call when the frame is drawn: waits until its picture is due
i64 FramePace_Lines();   // `VBlank_Lines` when the last picture was shown: the game's clock, since some frames begin a blank later than others

// Guesses how long a frame takes, in milliseconds and with the graphics card's work.
class FrameWork {
public:
    void forget() { m_count = 0; }
    void add(double milliseconds) { m_took[m_count++ % Remembered] = milliseconds; }
    bool isKnown() const { return m_count >= Fewest; }
    double expected() const;

private:
    // A single slow frame counts for ten seconds or more: late pictures are worse than late buttons.
    static constexpr std::size_t Fewest = 60, Remembered = 600;
    std::array<double, Remembered> m_took;
    std::size_t m_count = 0;
};
