// Texts of the program's own screens: titles, hints, long texts that scroll, and what a connection has to say.
// Each goes to the ordering-table entry that is given.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>

// How lines break: at their last space, or within a word that is too long.
struct LineRule {
    i32 width;               // in the small font
    std::size_t most;        // characters
    bool fullLines = false;  // a space in the first half doesn't count
};
std::size_t Line_Length(std::string_view text, const LineRule& rule);  // of the first line; a line feed ends it

// At the foot of the screen, above the buttons: a text of one or two lines, with a line feed between them. What is too long for them is broken anew.
inline constexpr i32 HintWidth = 464;
inline constexpr i32 HintTop = 174, HintStep = 10;  // a single line stands on the second
void Menu_DrawHint(const std::string& text, u32* ot, i32 top = HintTop);
bool Menu_HintNeedsTwoLines(const std::string& text);
u32 Menu_RowColour(bool isClosed, bool isOnBar);         // readable in every moment of the bar, which pulses
void Menu_DrawCentredLines(const char* title, u32* ot);  // the title of a screen

struct TextWindow {
    i32 x, y, width;
    i32 visibleLines, firstLine;
    u32 flags;          // of Font_DrawString
    bool dots = false;  // "..." where more text follows
};
i32 Menu_DrawTextBlock(std::string_view text, const TextWindow& window, u32* ot);  // the lines of the whole text
