#include "menu/pages/notice_view.h"

#include "core/log.h"
#include "core/notice.h"
#include "psx/vblank.h"
#include "renderer/canvas.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {
constexpr double ShownMs = 6000;
constexpr std::string_view ToPlayer = "[VEK] ";
constexpr u32 Paper = 0xE0281810, Edge = 0xFFF0C080, Ink = 0xFFFFFFFF;
double s_until;

bool isFresh() { return Clock_MillisecondsNow() < s_until; }

void show(std::string text) {
    constexpr int Size = 22, Margin = 16, Top = 40, LineHeight = 24, Widest = kCanvasWidth - 4 * Margin;
    const bool mine = g_canvas.shown && g_canvas.mayStay == isFresh;
    if (g_canvas.shown && !mine) return;  // a page is open: the log has the text
    text.erase(std::find(text.begin(), text.end(), '\n'), text.end());
    Canvas_Show(isFresh);
    s_until = Clock_MillisecondsNow() + ShownMs;
    const int width = std::min(Overlay_TextWidth(text.c_str(), int(text.size()), Size), Widest) + 2 * Margin;
    const int left = (kCanvasWidth - width) / 2, height = LineHeight + 2 * Margin;
    Overlay_FillRect(left, Top, width, height, Paper);
    Overlay_DrawRectFrame(left, Top, width, height, Edge, 2);
    Overlay_DrawText(text.c_str(), left + Margin, Top + Margin, Size, Ink, Widest);
}

void take(const char* text) {
    NativeLog_PrintText(text);
    for (std::string_view rest = text; !rest.empty();) {  // what has waited is several lines
        const std::size_t end = std::min(rest.find('\n'), rest.size());
        if (rest.starts_with(ToPlayer)) show(std::string(rest.substr(ToPlayer.size(), end - ToPlayer.size())));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
}
}  // namespace

void NoticeView_Install() { Notice_SetSink(take); }
