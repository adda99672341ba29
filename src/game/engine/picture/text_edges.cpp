#include "game/engine/picture/text_edges.h"

#include "core/dev_switches.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

namespace {
struct DrawnText {
    std::size_t hash;
    char text[96];
    i32 left, right, y;
    i32 stoodFor;  // for how many frames the text's left end has been at the same place
    bool hasBox;
};
std::vector<DrawnText> s_now, s_before;
i32 s_frame;

void followFrames() {
    if (std::exchange(s_frame, Globals().frameCounter) == Globals().frameCounter) return;
    std::swap(s_now, s_before);
    s_now.clear();
}

i32 framesInPlace(std::size_t hash, i32 left) {
    const auto before = std::ranges::find_if(s_before, [&](const DrawnText& text) { return text.hash == hash && text.left == left; });
    return before == s_before.end() ? 0 : before->stoodFor + 1;
}
}  // namespace

void TextEdges_Note(std::string_view text, i32 left, i32 right, i32 y) {
    // Stands: a text across the screen's edge is logged only after it has stood still for this many frames, since texts may slide in
    constexpr i32 Width = 512, Stands = 8;
    if (!Dev_Hidden()) return;
    followFrames();
    const std::size_t hash = std::hash<std::string_view>()(text);
    DrawnText drawn = {hash, {}, left, right, y, framesInPlace(hash, left), false};
    text.copy(drawn.text, sizeof drawn.text - 1);
    const bool crossesEdge = (left < 0 && right > 0) || (left < Width && right > Width);
    if (crossesEdge && drawn.stoodFor == Stands) Font_NoteCut(text);
    s_now.push_back(drawn);
}

void TextEdges_CheckBox(const ScreenRect& box) {
    if (!Dev_Hidden()) return;
    followFrames();
    for (DrawnText& drawn : s_now) {
        const i32 middle = (drawn.left + drawn.right) / 2, right = box.x + box.width;
        if (drawn.hasBox || drawn.y < box.y || drawn.y >= box.y + box.height || middle < box.x || middle >= right) continue;
        drawn.hasBox = true;  // the first box behind a text is the text's own
        if (drawn.left < box.x || drawn.right > right) Font_NoteCut(drawn.text);
    }
}
