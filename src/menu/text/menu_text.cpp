/*
 * Measures, wraps and draws the text of menus: hints of up to two lines, titles and scrolling
 * blocks. Line_Length is the base of the blocks: it tells how many characters go on the next line,
 * and Menu_DrawTextBlock takes them off the text until nothing is left. Both hint functions split
 * through hintLines, so the test for two lines agrees with what is drawn.
 */
#include "menu/text/menu_text.h"

#include "core/ids/icon.h"
#include "core/text.h"
#include "game/engine/picture/font.h"
#include "menu/text/ui_text.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Middle = 256, LineStep = 12;
constexpr u32 Centred = TextColour::AlignCentre | TextColour::White;

i32 widthOf(std::string_view text) { return Font_ShownWidth(text, Font::Small); }

void draw(std::string_view text, i32 x, i32 y, u32 flags, u32* ot) { Font_DrawString(std::string(text).c_str(), x, y, Font::Small, flags, ot); }

// If the text consists only of these characters, `find_first_not_of` gives `npos`, and the minimum
// removes the whole text.
void skip(std::string_view& text, const char* characters) { text.remove_prefix(std::min(text.find_first_not_of(characters), text.size())); }

std::string withDots(std::string_view line, i32 width) {
    // Drops one character at a time from the end. At 0 the bare dots are returned even if they are
    // too wide, which also keeps `kept` from going below 0.
    for (std::size_t kept = line.size();; --kept) {
        const std::string shown = std::string(line.substr(0, kept)) + "...";
        if (kept == 0 || widthOf(shown) <= width) return shown;
    }
}
// Returns the upper and the lower line. A single line is the lower one.
std::pair<std::string, std::string> hintLines(const std::string& text) {
    const std::size_t end = text.find('\n');
    const std::string first = text.substr(0, end), second = end == text.npos ? "" : text.substr(end + 1);
    if (std::max(widthOf(first), widthOf(second)) <= HintWidth) return second.empty() ? std::pair(second, first) : std::pair(first, second);
    // If either line is too wide, the given break is dropped and the joined text is wrapped anew.
    const std::string whole = first + (first.empty() ? "" : " ") + second;
    const WrappedText wrapped = Text_WrapLines(whole, HintWidth, widthOf, 2);
    // The wrapped lines point into `whole`, so the difference is where the second line starts. The
    // lower line takes everything from there on, even text beyond the two lines, and is clipped
    // when drawn.
    const std::size_t rest = wrapped.lineCount > 1 ? std::size_t(wrapped.lines[1].data() - whole.data()) : 0;
    return {rest ? std::string(wrapped.lines[0]) : "", whole.substr(rest)};
}
}  // namespace

std::size_t Line_Length(std::string_view text, const LineRule& rule) {
    std::size_t length = 0, space = 0;
    // Stops at the first character that doesn't fit and remembers the last space before it. In
    // `space`, 0 means none was found.
    for (;; ++length) {
        if (length == text.size() || text[length] == '\n') return length;
        if (length == rule.most || widthOf(text.substr(0, length + 1)) > rule.width) break;
        if (text[length] == ' ') space = length;
    }
    if (text[length] == ' ') return std::max<std::size_t>(length, 1);
    // With full lines, a break at a space must leave at least half the line: if 8 characters of "a
    // wonderful" fit, the space at 1 is below 4 and the word is split at 8. Without that rule the
    // line ends at 1.
    if (space && (!rule.fullLines || space >= length / 2)) return space;
    // At least one character, however narrow the line, or a caller that removes the line from its
    // text would loop forever.
    return std::max<std::size_t>(length, 1);
}

bool Menu_HintNeedsTwoLines(const std::string& text) { return !hintLines(text).first.empty(); }

void Menu_DrawHint(const std::string& text, u32* ot, i32 top) {
    const auto [first, second] = hintLines(text);
    UiText_DrawClipped(first, {Middle, top, HintWidth, Font::Small, Centred, TextMode::Cycle, ScrollSlot::Hint1}, ot);
    UiText_DrawClipped(second, {Middle, top + HintStep, HintWidth, Font::Small, Centred, TextMode::Cycle, ScrollSlot::Hint2}, ot);
}

u32 Menu_RowColour(bool isClosed, bool isOnBar) {
    if (isClosed) return isOnBar ? TextColour::Platinum : TextColour::Grey;
    return isOnBar ? TextColour::White : TextColour::Orange;
}

void Menu_DrawCentredLines(const char* title, u32* ot) {
    constexpr i32 Widest = 464, BigLine = 24, SmallLine = 28;
    // A title too wide for the big font is drawn in the small one, and cut if it is still too
    // wide.
    if (Font_ShownWidth(title, Font::Big) <= Widest) return Font_DrawString(title, Middle, BigLine, Font::Big, TextColour::AlignCentre, ot);
    char shown[160];
    Font_TruncateToWidth(title, shown, sizeof shown, Widest, Font::Small);
    draw(shown, Middle, SmallLine, TextColour::AlignCentre, ot);
}

i32 Menu_DrawTextBlock(std::string_view text, const TextWindow& window, u32* ot) {
    constexpr std::size_t MostCharacters = 196;
    const i32 end = window.firstLine + window.visibleLines;
    i32 line = 0;
    // Goes on past the window, because the result is the number of lines in the whole text.
    for (; !text.empty(); ++line) {
        const std::string_view shown = text.substr(0, Line_Length(text, {window.width, MostCharacters, true}));
        text.remove_prefix(shown.size());
        // Also removes blank lines after a line of text, since the whole run of spaces and breaks
        // goes.
        skip(text, " \n");
        if (line < window.firstLine || line >= end) continue;
        const i32 y = window.y + LineStep * (line - window.firstLine);
        // Dots appear only on the last visible line, and only if text remains after it.
        const bool cut = window.dots && line == end - 1 && !text.empty();
        if (cut) Font_NoteCut(shown);
        draw(cut ? withDots(shown, window.width) : std::string(shown), window.x, y, window.flags, ot);
    }
    return line;
}
