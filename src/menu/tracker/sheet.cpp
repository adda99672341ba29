/*
 * Lays out a page on the overlay canvas from fixed positions and colours, and keeps no state of
 * its own. Sheet_Begin has to come first, because it fills the whole canvas and so wipes whatever
 * was drawn before. The other functions then add their parts on top in call order. Text of every
 * kind passes through Sheet_Text, which shrinks it to the width the caller grants.
 */
#include "menu/tracker/sheet.h"

#include "menu/text/ui_text.h"

#include <algorithm>

namespace {
constexpr int TabsY = 22, TabHeight = 44, HeaderY = 86, LegendY = 674, LegendStep = 24, FooterY = 736, Gap = 8;

int tabWidth(std::size_t tabs) { return (kCanvasWidth - 2 * Sheet::Margin) / int(std::max<std::size_t>(tabs, 1)); }

// Copies the view into a string because Overlay_TextWidth takes a C string, and a view need not
// end in a null character.
int widthOf(std::string_view text, int size) { return Overlay_TextWidth(std::string(text).c_str(), int(text.size()), size); }
}  // namespace

u32 Ink::of(CheckState state) {
    static constexpr u32 Colours[] = {Blue, Grey, Green, Red, Blue};  // index: CheckState
    // A new CheckState needs its colour at the same index, or this reads past the table.
    return Colours[std::size_t(state)];
}

void Sheet_Begin(std::span<const std::string> tabs, int current, bool isOffline) {
    Overlay_FillRect(0, 0, kCanvasWidth, kCanvasHeight, Ink::Paper);
    const int width = tabWidth(tabs.size());
    for (int i = 0; i < int(tabs.size()); ++i) {
        const int x = Sheet::Margin + i * width, inner = width - Gap;
        Overlay_FillRect(x, TabsY, inner, TabHeight, i == current ? Ink::Chosen : Ink::Field);
        if (i == current) Overlay_FillRect(x, TabsY + TabHeight - 4, inner, 4, Ink::Orange);
        const std::string& text = tabs[std::size_t(i)];
        // Capped at the inner width, so a name that is too long starts Gap pixels inside the tab
        // instead of left of it.
        const int size = std::min(widthOf(text, Sheet::SmallSize), inner - 2 * Gap);
        Sheet_Text(text, x + (inner - size) / 2, TabsY + 12, inner - 2 * Gap, i == current ? Ink::White : Ink::Grey, Sheet::SmallSize);
    }
    if (isOffline) Sheet_Text("OFFLINE", kCanvasWidth - Sheet::Margin - 110, FooterY, 110, Ink::Red);
}

int Sheet_TabAt(int x, int y, std::size_t tabs) {
    const int tab = (x - Sheet::Margin) / tabWidth(tabs);
    // Division rounds towards zero, so an x just left of the margin would also give tab 0; the
    // first test rules that out.
    return x >= Sheet::Margin && y >= TabsY && y < TabsY + TabHeight && tab < int(tabs) ? tab : -1;
}

void Sheet_Header(std::string_view text) { Sheet_Text(text, Sheet::Margin, HeaderY, Sheet::Body.width, Ink::Orange); }

void Sheet_Legend(std::span<const std::pair<const char*, u32>> parts, int line) {
    int x = Sheet::Margin;
    for (const auto& [text, colour] : parts) {
        const int width = widthOf(text, Sheet::SmallSize);
        Sheet_Text(text, x, LegendY + line * LegendStep, width + Gap, colour, Sheet::SmallSize);
        x += width + 3 * Gap;
    }
}

void Sheet_Footer(std::string_view buttons) {
    Overlay_FillRect(Sheet::Margin, FooterY - 12, Sheet::Body.width, 2, Ink::Field);
    // The 120 pixels left free keep long button hints clear of the OFFLINE text that Sheet_Begin
    // puts on the same line.
    Sheet_Text(UiText_MapPadGlyphs(buttons), Sheet::Margin, FooterY, Sheet::Body.width - 120);
}

void Sheet_Panel(const SheetArea& area) {
    Overlay_FillRect(area.x, area.y, area.width, area.height, Ink::Field);
    Overlay_DrawRectFrame(area.x, area.y, area.width, area.height, Ink::Chosen, 2);
}

void Sheet_Text(std::string_view text, int x, int y, int width, u32 colour, int size) {
    constexpr int Smallest = 10;
    while (size > Smallest && widthOf(text, size) > width) --size;
    // Above size 10 the text is known to fit; at 10 it may still be too wide, so only then is
    // `width` passed on.
    Overlay_DrawText(std::string(text).c_str(), x, y, size, colour, size > Smallest ? kCanvasWidth : width);
}

int Sheet_Lines(std::string_view text, const SheetArea& area, u32 colour) {
    int y = area.y;
    while (!text.empty() && y + Sheet::TextSize <= area.y + area.height) {
        std::size_t end = std::min(text.find('\r'), text.size());
        while (widthOf(text.substr(0, end), Sheet::TextSize) > area.width) {  // breaks the line at the last space that makes it fit
            const std::size_t space = text.substr(0, end).rfind(' ');
            // A first word wider than the area stays whole, and Sheet_Text shrinks it.
            if (space == text.npos || !space) break;
            end = space;
        }
        Sheet_Text(text.substr(0, end), area.x, y, area.width, colour);
        // Also drops the space or '\r' that ended the line; the last line has none, hence the min.
        text.remove_prefix(std::min(end + 1, text.size()));
        y += Sheet::LineHeight;
    }
    return y;
}

void Sheet_Bar(int x, int y, int width) { Overlay_FillRect(x, y - 4, width, Sheet::LineHeight - 2, Ink::Chosen); }

void Sheet_Row(std::span<const int> columns, int y, std::span<const SheetCell> cells) {
    for (std::size_t i = 0; i < cells.size() && i < columns.size(); ++i) {
        // A cell ends Gap pixels before the next column, even if that column has no cell.
        const int end = i + 1 < columns.size() ? columns[i + 1] - Gap : kCanvasWidth - Sheet::Margin;
        Sheet_Text(cells[i].text, columns[i], y, end - columns[i], cells[i].colour);
    }
}

void Tracker_DrawLogicDot(int x, int y, CheckState state) {
    constexpr int Radius = 7, Centre = 10, Done = 2, None = 0;
    if (state == CheckState::Done || state == CheckState::Absent) return Overlay_DrawStatusMark(x, y + 4, state == CheckState::Done ? Done : None);
    Overlay_DrawDisc(x + Centre, y + Centre, Radius, Ink::of(state), 0);
}
