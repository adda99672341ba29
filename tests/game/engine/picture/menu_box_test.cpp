/*
 * Draws boxes, scroll bars and whole menus onto a recording `Paper` and compares the rectangles
 * that arrive there. Rectangles are compared in order, so a change in the drawing order fails as
 * well as a change of place. Menus are built first, then altered through their fields and drawn
 * again on a cleared paper.
 */
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "game/engine/picture/menu_box.h"
#include "menu/game_menu.h"
#include "tests/support/paper.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
std::vector<ScreenRect> rectsOf(const Paper& paper) {
    std::vector<ScreenRect> out;
    for (const Paper::Shape& shape : paper.rects()) out.push_back(shape.rect);
    return out;
}
}  // namespace

TEST(MenuBox, HasBorderFillAndShadow) {
    Paper paper;
    Menu_DrawBox({100, 50, 200, 80}, 0, paper.entry);
    // The bottom border starts at 50 + 80 - 2 = 128 and the right one at 100 + 200 - 3 = 297. The
    // shadow's lower strip is 200 - 12 = 188 wide, so it ends at 300, where the right strip
    // begins.
    const std::vector<ScreenRect> expected = {{100, 50, 200, 2},  {100, 128, 200, 2}, {100, 52, 3, 76},  {297, 52, 3, 76},
                                              {103, 52, 194, 76}, {300, 56, 12, 80},  {112, 130, 188, 6}};
    EXPECT_EQ(rectsOf(paper), expected);
    paper.clear();
    Menu_DrawBox({100, 50, 200, 80}, BoxStyle::NoBorder | BoxStyle::NoShadow | BoxStyle::NoFill, paper.entry);
    EXPECT_TRUE(paper.rects().empty());
}

TEST(MenuBox, ScrollBarsThumbStaysInside) {
    Paper paper;
    Menu_DrawScrollBar(10, 20, 50, 100, 10, 95, paper.entry);
    // In proportion the thumb would start at 20 + 50 * 95 / 100 = 67 and end at 75, below the
    // track's end at 70. It is held at 62 instead.
    const std::vector<ScreenRect> expected = {{10, 62, 4, 8}, {10, 20, 4, 50}};
    EXPECT_EQ(rectsOf(paper), expected);
    paper.clear();
    Menu_DrawScrollBar(10, 20, 50, 10, 10, 0, paper.entry);
    EXPECT_TRUE(paper.rects().empty());
}

TEST(MenuBox, LongMenusStandCloser) {
    Paper paper;
    const std::vector<u16> rows(11, ClientText::Tracker);
    const auto heightOf = [&](std::size_t count) {
        i16 height = 0;
        GameMenu_MeasureHeight(GameMenu_Build(MenuDepth::Top, {}, {rows.data(), count}), height, false);
        return height;
    };
    // Nine rows take 20 each, ten rows 18 each.
    EXPECT_EQ(heightOf(9), 180);
    EXPECT_EQ(heightOf(10), 180);
}

TEST(MenuBox, TheBarLiesOnTheCurrentRow) {
    Paper paper;
    GameMenu* const menu = GameMenu_Build(MenuDepth::Top, {.x = 100, .y = 40}, std::vector<u16>{ClientText::Mods, 0, ClientText::Speed});
    menu->currentRow = 2;
    MenuBox_Draw(*menu, 0, 0, 80);
    const std::vector<ScreenRect> drawn = rectsOf(paper);
    ASSERT_FALSE(drawn.empty());
    // Row 2 starts at 40 + 2 * 20, and the bar lies one below that. With `SingleRow` the row
    // number no longer moves it.
    EXPECT_EQ(drawn[0], (ScreenRect{100, 81, 80, 17}));
    EXPECT_EQ(paper.glyphs().size(), 9u) << "an empty row takes its place without a text";
    menu->flags = MenuFlag::SingleRow;
    paper.clear();
    MenuBox_Draw(*menu, 0, 0, 80);
    EXPECT_EQ(rectsOf(paper)[0], (ScreenRect{100, 41, 80, 17}));
}
