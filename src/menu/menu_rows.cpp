// Draws a menu: title, rows, the bar on the current row, the menu that is open below, and the frame behind everything.
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "menu/game_menu.h"
#include "menu/text/menu_text.h"

using namespace ids;

namespace {
constexpr i32 TitleGap = 6;

// Worked out once for each menu, so that text, bar and frame share the same positions.
struct Layout {
    i32 x, y, width;                             // x, y: first line of text; width: inside the frame
    i32 left, top;                               // upper left corner of the menu, inside the frame
    i32 rowFont, titleFont, rowStep, titleStep;  // rowStep, titleStep: heights of a row and of the title, without TitleGap
    u32 align;
};

u32 plainColour(const GameMenu& menu) { return menu.boxStyle & BoxStyle::Alternate ? TextColour::Selected : TextColour::Orange; }
bool showsTitle(const GameMenu& menu) { return menu.titleText >= 0 && !(menu.flags & MenuFlag::Collapsed); }
bool showsOneRow(const GameMenu& menu) { return menu.flags & (MenuFlag::Collapsed | MenuFlag::SingleRow); }

void chooseFonts(const GameMenu& menu, Layout& layout) {
    const i32 big = Font_Metrics(Font::Big).lineHeight;
    const bool bigTitle = menu.flags & MenuFlag::BigTitle;
    if (menu.flags & MenuFlag::SmallFont) {
        layout.rowFont = Font::Small;
        layout.rowStep = GameMenu_RowHeight(menu);
        layout.titleStep = bigTitle ? big + 3 : layout.rowStep;
    } else {
        layout.rowFont = Font::Big;
        // With a single visible row the tighter spacing of long menus isn't needed: a menu of 12
        // rows has a gap of 1, but 3 while it is collapsed.
        layout.rowStep = layout.titleStep = showsOneRow(menu) ? big + 3 : GameMenu_RowHeight(menu);
    }
    layout.titleFont = bigTitle ? i32(Font::Big) : layout.rowFont;
}

Layout layOut(GameMenu& menu, i32 originX, i32 originY, i32 width) {
    Layout layout = {};
    chooseFonts(menu, layout);
    layout.width = width;
    i16 chain = 0;
    // `chain` stays 0 without CentreY. With it, the menu moves up by half the height of all open
    // menus, so the chain as a whole is centred.
    if (menu.flags & MenuFlag::CentreY) GameMenu_MeasureHeight(&menu, chain, true);
    // With `posX` 256 and width 100, CentreX puts the text's middle at 256 and the left edge at
    // 206. TextCentred keeps the left edge at 256 and moves the middle to 306.
    layout.x = originX + menu.posX + (menu.flags & MenuFlag::TextCentred ? width / 2 : 0);
    layout.left = originX + menu.posX - (menu.flags & MenuFlag::CentreX ? width / 2 : 0);
    layout.top = originY + menu.posY - chain / 2;
    layout.y = layout.top + (menu.flags & MenuFlag::SmallFont ? 0 : 2);
    layout.align = menu.flags & (MenuFlag::CentreX | MenuFlag::TextCentred) ? u32(TextColour::AlignCentre) : 0;
    return layout;
}

bool isGrey(const GameMenu& menu, i32 row) {
    constexpr i32 MaskBits = 32;
    const GameGlobals& g = Globals();
    // `greyedRows` has 32 bits, and a shift by 32 or more would be undefined, so the row is tested
    // first.
    return (menu.rows[row].text & MenuFlag::RowLocked) || (g.greyedMenu == &menu && row < MaskBits && (g.greyedRows >> row & 1));
}

u32 rowColour(const GameMenu& menu, i32 row) {
    // Collapsed menus and menus with NoBar show no bar, so their current row gets no bar colour
    // either.
    const bool onBar = row == menu.currentRow && !(menu.flags & (MenuFlag::Collapsed | MenuFlag::NoBar)), isClosed = isGrey(menu, row);
    return onBar || isClosed ? Menu_RowColour(isClosed, onBar) : plainColour(menu);
}

void drawRows(const GameMenu& menu, const Layout& layout) {
    i32 y = layout.y;
    if (showsTitle(menu)) {
        Font_DrawString(Text_LookupString(menu.titleText), layout.x, y, layout.titleFont, plainColour(menu) | layout.align);
        y += layout.titleStep + TitleGap;
    }
    const i32 rows = GameMenu_RowCount(&menu);
    for (i32 i = 0; i < rows; ++i) {
        // Skips before `y` moves on, so the one visible row stands in the first place, whatever
        // its number.
        if (showsOneRow(menu) && i != menu.currentRow) continue;
        // Text 0 draws nothing but still takes up a row's height, which makes a gap between groups
        // of rows.
        if (const i32 text = menu.rows[i].text & ~MenuFlag::RowLocked)
            Font_DrawString(Text_LookupString(text), layout.x + 1, y, layout.rowFont, rowColour(menu, i) | layout.align);
        y += layout.rowStep;
    }
}

void drawBar(const GameMenu& menu, const Layout& layout, u32* entry) {
    if (menu.flags & (MenuFlag::Collapsed | MenuFlag::NoBar)) return;
    const bool small = menu.flags & MenuFlag::SmallFont;
    i32 y = layout.y - (small ? 2 : 1);
    // A single row is drawn at the top, so the bar must not move down with the cursor. In a full
    // list with a step of 17, row 2 puts it 34 lower.
    if (!(menu.flags & MenuFlag::SingleRow)) y += layout.rowStep * menu.currentRow;
    if (menu.titleText >= 0) y += layout.titleStep + TitleGap;
    const i32 height = small ? layout.rowStep : layout.rowStep - 3;
    Menu_DrawHighlight({i16(layout.left), i16(y), i16(layout.width), i16(height)}, menu.boxStyle, entry);
}

// Measured from the frame's upper edge, which lies 4 above `layout.top`. With the big font the
// text starts 2 below `layout.top`, so the line comes 3 below the title's line of text.
i32 underlineAt(const GameMenu& menu) {
    const i32 big = Font_Metrics(Font::Big).lineHeight;
    if (!(menu.flags & MenuFlag::SmallFont)) return big + 9;
    return (menu.flags & MenuFlag::BigTitle ? big : Font_Metrics(Font::Small).lineHeight) + 6;
}

void drawFrame(const GameMenu& menu, const ScreenRect& box, u32* entry) {
    if (showsTitle(menu)) {
        const u32 rgb = menu.boxStyle & BoxStyle::Alternate ? BoxColour::BorderAlternate : BoxColour::Border;
        Prim_AddTranslucentRect({i16(box.x + 3), i16(box.y + underlineAt(menu)), i16(box.width - 6), 2}, rgb, PrimBlend::Add, entry,
                                Game().drawBuffer->primitives);
    }
    Menu_DrawBox(box, menu.boxStyle, entry);
}
}  // namespace

void MenuBox_Draw(GameMenu& menu, i32 originX, i32 originY, i32 width) {
    constexpr i32 MarginX = 6, MarginY = 4, ChildGap = 14;
    // Phase 2 comes before the position is read, so the handler can still move or change the menu
    // for this frame.
    if ((menu.flags & MenuFlag::SelfDrawn) == MenuFlag::SelfDrawn) {
        menu.phase = 2;
        if (menu.onEvent) menu.onEvent(&menu);
    }
    menu.drawX = menu.posX;
    menu.drawY = menu.posY;
    const Layout layout = layOut(menu, originX, originY, width);
    // Only this menu's own height, because a child draws a frame of its own.
    i16 height = 0;
    GameMenu_MeasureHeight(&menu, height, false);
    menu.flags &= ~MenuFlag::Bit3;
    menu.width = i16(width);
    menu.height = height;

    u32* const entry = Game().drawBuffer->menuOtEntry;
    drawRows(menu, layout);
    drawBar(menu, layout, entry);
    // The child's `posX` and `posY` count from here, as offsets from the parent: with a row step
    // of 17 its origin lies 14 + 17 = 31 below the parent's top. It gets the same width as the
    // parent.
    if ((menu.flags & MenuFlag::ChildOpen) && menu.child) MenuBox_Draw(*menu.child, originX + menu.drawX, layout.top + ChildGap + layout.rowStep, width);
    // A collapsed menu shows one row without its title, so the measured height, which includes the
    // title, would be too tall. The 8 is MarginY above and below.
    const i32 inside = menu.flags & MenuFlag::Collapsed ? layout.rowStep + 8 : height + (menu.flags & MenuFlag::SmallFont ? 7 : 8);
    drawFrame(menu, {i16(layout.left - MarginX), i16(layout.top - MarginY), i16(width + 2 * MarginX), i16(inside)}, entry);
}
