// Draws texts on the program's own screens, such as titles and hints, and finds out where their lines break. ot: entry of the ordering table to draw into.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>

// How a text breaks into lines, usually at a space.
struct LineRule {
    i32 width;               // widest line in the small font
    std::size_t most;        // most characters in a line
    bool fullLines = false;  // true: if the last space is in the line's first half, the line breaks within a word
};
std::size_t Line_Length(std::string_view text, const LineRule& rule);  // length of the first line in characters; a line feed ends a line, too

// A hint has up to two lines. A line feed in the text separates the lines, but lines that are too wide are wrapped anew.
inline constexpr i32 HintWidth = 464;
inline constexpr i32 HintTop = 174, HintStep = 10;  // HintTop: upper line; a single line is drawn one step below
void Menu_DrawHint(const std::string& text, u32* ot, i32 top = HintTop);
bool Menu_HintNeedsTwoLines(const std::string& text);
u32 Menu_RowColour(bool isClosed, bool isOnBar);         // `isClosed`: usually the row can't be chosen; `isOnBar`: the row is marked
void Menu_DrawCentredLines(const char* title, u32* ot);  // draws a screen's title on one line

struct TextWindow {
    i32 x, y, width;
    i32 visibleLines, firstLine;
    u32 flags;          // colour and alignment, as for `Font_DrawString`
    bool dots = false;  // true: the last visible line ends in "..." if the text goes on
};
i32 Menu_DrawTextBlock(std::string_view text, const TextWindow& window, u32* ot);  // returns the number of lines of the whole text
