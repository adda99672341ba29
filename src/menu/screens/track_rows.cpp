/*
 * Draws the list box shared by the game's own tracks and the installed ones, and the empty frame
 * of the panel beside it; callers pass finished row texts and the sliding offset.
 */
#include "menu/screens/track_rows.h"

#include "core/ids/icon.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "menu/text/menu_text.h"

using namespace ids;

static constexpr i32 Left = 16, Top = 34, Width = 284, RowHeight = 17;

static void drawRow(const TrackRowText& row, i32 x, i32 y) {
    char name[40];
    Font_TruncateToWidth(row.name.c_str(), name, sizeof name, Width - 16, Font::Small);
    Font_DrawString(name, x + 8, y + 4, Font::Small, Menu_RowColour(!row.open, row.selected));
    if (row.selected) Menu_DrawHighlight({i16(x + 3), i16(y), Width - 6, RowHeight - 1}, 0, Game().drawBuffer->menuOtEntry);
}

void TrackRows_Draw(const std::vector<TrackRowText>& rows, i32 first, i32 total, i32 offset) {
    // Nine rows give 9 * 17 + 6 = 159, the height of the panel beside the list. An empty list gets
    // the same height, while a shorter one shrinks to its rows.
    const i32 x = Left + offset, visible = i32(rows.size()), height = (total ? visible : VisibleTracks) * RowHeight + 6;
    u32* const ot = Game().drawBuffer->menuOtEntry;
    for (i32 i = 0; i < visible; ++i) drawRow(rows[std::size_t(i)], x, Top + 3 + i * RowHeight);
    Menu_DrawScrollBar(x + Width + 4, Top, height, total, visible, first, ot);
    // The box comes last so that it lies behind the rows and the scroll bar.
    Menu_DrawBox({i16(x), Top, Width, i16(height)}, BoxStyle::NoShadow, ot);
}

void TrackPanel_Draw(i32 offset) {
    Menu_DrawBox({i16(TrackPanel::Left + offset), TrackPanel::Top, TrackPanel::Width, TrackPanel::Height}, BoxStyle::NoShadow, Game().drawBuffer->menuOtEntry);
}
