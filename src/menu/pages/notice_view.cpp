/*
 * Shows notices marked for the player in a box on the canvas for six seconds. The installed sink,
 * take(), brings each notice to the main thread, drops those without the mark and hands the rest
 * to show(). That function gathers the lines of notices that follow closely and draws the whole
 * box anew.
 */
#include "menu/pages/notice_view.h"

#include "core/notice.h"
#include "psx/vblank.h"
#include "renderer/canvas.h"

#include <SDL3/SDL_init.h>
#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace {
constexpr double ShownMs = 6000;
constexpr std::string_view ToPlayer = "[VEK] ";
constexpr u32 Paper = 0xE0281810, Edge = 0xFFF0C080, Ink = 0xFFFFFFFF;
double s_until;

std::vector<std::string> s_lines;

// Also marks the canvas as the notice's own: show() compares the canvas's mayStay with this
// function.
bool isFresh() { return Clock_MillisecondsNow() < s_until; }

void show(std::string text) {
    constexpr int Size = 22, Margin = 16, Top = 40, LineHeight = 24, Widest = kCanvasWidth - 4 * Margin;
    constexpr std::size_t MostLines = 4;
    const bool mine = g_canvas.shown && g_canvas.mayStay == isFresh;
    if (g_canvas.shown && !mine) return;  // the tracker covers the window, so the notice is only in the log
    if (!mine) s_lines.clear();
    // The oldest line makes room for the fifth.
    if (s_lines.size() == MostLines) s_lines.erase(s_lines.begin());
    s_lines.push_back(std::move(text));
    Canvas_Show(isFresh);
    // Each new notice prolongs the time of all lines in the box.
    s_until = Clock_MillisecondsNow() + ShownMs;
    int widest = 0;
    for (const std::string& line : s_lines) widest = std::max(widest, Overlay_TextWidth(line.c_str(), int(line.size()), Size));
    const int width = std::min(widest, Widest) + 2 * Margin, left = (kCanvasWidth - width) / 2, height = LineHeight * int(s_lines.size()) + 2 * Margin;
    Overlay_FillRect(left, Top, width, height, Paper);
    Overlay_DrawRectFrame(left, Top, width, height, Edge, 2);
    int y = Top + Margin;
    for (const std::string& line : s_lines) Overlay_DrawText(line.c_str(), left + Margin, std::exchange(y, y + LineHeight), Size, Ink, Widest);
}

void take(const char* text) {
    if (!SDL_IsMainThread()) {  // the main thread shows the notice of a job
        const auto tell = [](void* line) { take(std::unique_ptr<std::string>(static_cast<std::string*>(line))->c_str()); };
        // The job's text may be gone when the main thread runs, so a copy travels along, and the
        // unique_ptr in `tell` frees it. The false means that the job doesn't wait.
        SDL_RunOnMainThread(tell, new std::string(text), false);
        return;
    }
    const std::string_view line = text;
    // Only the first line is shown: "[VEK] Saved\nmore" gives "Saved". Without a line break the
    // length becomes huge, and substr takes all that is left.
    if (line.starts_with(ToPlayer)) show(std::string(line.substr(ToPlayer.size(), line.find('\n') - ToPlayer.size())));
}
}  // namespace

void NoticeView_Install() { Notice_SetSink(take); }
