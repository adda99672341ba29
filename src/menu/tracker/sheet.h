// Draws the parts of the tracker's pages.
#pragma once
#include "ap/runtime/entry_state.h"
#include "renderer/canvas.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Ink {
inline constexpr u32 White = 0xFFF5F5F5, Grey = 0xFF938C84, Orange = 0xFF18A1FF, Gold = 0xFF42C2F2, Green = 0xFF79F653, Red = 0xFF4146FF, Blue = 0xFFD3B99E,
                     Paper = 0xF2201410, Field = 0xFF3A2A20, Chosen = 0xFF6A4A30;
u32 of(CheckState state);
}  // namespace Ink

struct SheetArea {
    int x, y, width, height;
};
namespace Sheet {
inline constexpr int Margin = 40, TextSize = 22, SmallSize = 18, TitleSize = 30, LineHeight = 30;
inline constexpr SheetArea Body = {Margin, 132, kCanvasWidth - 2 * Margin, 536};
}  // namespace Sheet

void Sheet_Begin(std::span<const std::string> tabs, int current, bool isOffline);  // clears the canvas and draws the tabs
int Sheet_TabAt(int x, int y, std::size_t tabs);                                   // index of the tab at this place; -1: none
void Sheet_Header(std::string_view text);
void Sheet_Legend(std::span<const std::pair<const char*, u32>> parts, int line);  // `line`: 0 the upper line, 1 the lower line
void Sheet_Footer(std::string_view buttons);
void Sheet_Panel(const SheetArea& area);

void Sheet_Text(std::string_view text, int x, int y, int width, u32 colour = Ink::White, int size = Sheet::TextSize);
// '\r' ends a line; text below `area` is left out. Returns the y below the last line.
int Sheet_Lines(std::string_view text, const SheetArea& area, u32 colour);
void Sheet_Bar(int x, int y, int width);  // call before drawing the row's texts, which the bar would cover

struct SheetCell {
    std::string text;
    u32 colour = Ink::White;
};
void Sheet_Row(std::span<const int> columns, int y, std::span<const SheetCell> cells);

void Tracker_DrawLogicDot(int x, int y, CheckState state);
