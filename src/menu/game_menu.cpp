/*
 * Collects the players' buttons, passes them down the chain of open menus and keeps the records
 * that these menus are built in. `GameMenu_ReadPads` has to run before `GameMenu_RunActive`, which
 * takes over a pending menu, handles input and has the chain drawn. A menu answers through
 * `onEvent`, which finds the reason for the call in `phase` and the chosen row in `currentRow`.
 * Such a handler may close the menu or build another in the same record, so code after the call
 * must read the record again. The buttons are shared globals and are cleared once used, so that
 * one press has one effect.
 */
#include "menu/game_menu.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/engine/controller.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/random.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "menu/menu_block.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Players = 4;
constexpr u32 OpenFlags = MenuFlag::Collapsed | MenuFlag::ChildOpen;

// All bits of `flag` must be set. This differs from a plain `&` for a flag that is made of several
// bits.
bool has(const GameMenu& menu, u32 flag) { return (menu.flags & flag) == flag; }

void playSound(const GameMenu& menu, Sound::Type sound) {
    if (!(menu.flags & MenuFlag::Silent)) Sound_PlayEffectDefault(sound, SoundPlain);
}

// Phase 0 reports a choice or a step back, phase 1 is the call in each frame. `phase` is stored
// first because the handler receives nothing but the menu.
void tell(GameMenu& menu, i16 phase) {
    menu.phase = phase;
    if (menu.onEvent) menu.onEvent(&menu);
}

u32 buttonsFor(const GameMenu& menu) {
    const GameGlobals& g = Globals();
    u32 buttons = menu.flags & MenuFlag::AnyPlayer ? g.tapped : g.playerTapped[0];
    // START also closes the pause menu. Square doesn't, since square can open the tracker.
    if (menu.titleText == Text::PausedTitle && !(menu.flags & MenuFlag::NoBack)) {
        const bool start = buttons & PadBit::Start;
        buttons &= ~PadBit::Square;
        if (start) buttons |= PadBit::Triangle;
    }
    return buttons;
}

// Follows the links stored in the row. With several directions at once the first test wins, so up
// beats right. A cursor outside the rows starts again at row 0.
i16 rowReached(const GameMenu& menu, u32 buttons) {
    if (menu.currentRow < 0 || menu.currentRow >= GameMenu_RowCount(&menu)) return 0;
    const GameMenuRow& row = menu.rows[menu.currentRow];
    if (buttons & PadBit::Up) return row.up;
    if (buttons & PadBit::Down) return row.down;
    if (buttons & PadBit::Left) return row.left;
    if (buttons & PadBit::Right) return row.right;
    return menu.currentRow;
}

i32 choose(GameMenu& menu, i16 target) {
    // A locked row gives MenuNothing, so `handle` still moves the cursor onto it.
    if (menu.rows[target].text & MenuFlag::RowLocked) {
        playSound(menu, Sound::MenuRefuse);
        return MenuNothing;
    }
    playSound(menu, Sound::MenuChoose);
    // The cursor and the cleared input must be in place before `tell`: the handler reads the
    // chosen row from `currentRow`, and a menu that it opens must not see the same press.
    menu.currentRow = target;
    GameMenu_ClearInput();
    tell(menu, 0);
    return MenuChosen;
}

i32 goBack(GameMenu& menu, i16 target) {
    playSound(menu, Sound::MenuBack);
    // -1 tells `onEvent` that the player goes back instead of choosing a row.
    menu.currentRow = -1;
    GameMenu_ClearInput();
    tell(menu, 0);
    if (menu.currentRow < 0) menu.currentRow = target;  // a menu that `onEvent` has built in this record keeps its own cursor
    return MenuBack;
}

// Clears the input when another menu takes over, so that the button that has opened the menu doesn't also choose a row.
void takeFocus(GameMenu& menu) {
    if (std::exchange(Globals().inputMenu, &menu) != &menu && !(menu.flags & MenuFlag::KeepInput)) GameMenu_ClearInput();
}

i32 handle(GameMenu& menu) {
    const GameGlobals& g = Globals();
    // Comes before the buttons are read, since it may clear them.
    takeFocus(menu);
    const u32 buttons = buttonsFor(menu);
    // The row count is tested here because `choose` reads `rows[target]` without a test of its
    // own.
    if ((g.playerHeld[0] & PadBit::MenuPage) || !(buttons & PadBit::MenuAny) || !GameMenu_RowCount(&menu)) return MenuNothing;
    // The move comes before the choice: in a plain list, down and confirm in the same frame on row
    // 1 choose row 2.
    const i16 target = rowReached(menu, buttons);
    if (target != menu.currentRow) playSound(menu, Sound::MenuMove);
    i32 result = MenuNothing;
    if (buttons & PadBit::MenuConfirm)
        result = choose(menu, target);
    else if ((buttons & PadBit::MenuBack) && !(menu.flags & MenuFlag::NoBack))
        result = goBack(menu, target);
    GameMenu_ClearInput();
    // Left out after a choice or a step back, because the handler may have built a new menu in
    // this record, with its own cursor.
    if (result == MenuNothing) menu.currentRow = target;
    return result;
}

GameMenu* lastOpen(GameMenu* menu) {
    while (has(*menu, MenuFlag::ChildOpen) && menu->child) menu = menu->child;
    return menu;
}

// Expects a pending menu. The deepest open menu loses its Collapsed flag, as
// `GameMenu_ProcessInput` would otherwise skip it.
void takePending(GameGlobals& g) {
    g.activeMenu = g.pendingMenu;
    g.pendingMenu = nullptr;
    g.activeMenu->flags &= ~MenuFlag::Closed;
    lastOpen(g.activeMenu)->flags &= ~MenuFlag::Collapsed;
}

void runStandard(GameMenu* menu) {
    GameMenu_ProcessInput(menu);
    // Tested after the input, since the handler may just have closed the menu or turned it into a
    // page.
    if (menu->flags & (MenuFlag::NoDriverDraw | MenuFlag::Closed | MenuFlag::CallbackOnly)) return;  // CallbackOnly: the chosen row has opened a page
    // Starts at 0 and is raised over the whole chain, so all boxes of the chain get the same
    // width.
    i16 width = 0;
    GameMenu_MeasureWidth(menu, width, true);
    MenuBox_Draw(*menu, 0, 0, width);
}

bool isPage(const GameMenu* menu) { return menu && (menu->flags & MenuFlag::CallbackOnly) && !GameMenu_IsClosed(menu); }
}  // namespace

void GameMenu_ReadPads() {
    GameGlobals& g = Globals();
    GameMenu_ClearInput();
    const bool isAlone = Game().playerCount2 == 1;  // with one player, every pad counts
    const bool isForAll = isAlone || (g.inputMenu && (g.inputMenu->flags & MenuFlag::AnyPlayer));
    const i32 count = isForAll ? Players : std::min<i32>(Game().playerCount2, Players);
    for (i32 i = 0; i < count; ++i) {
        const ControllerRecord& pad = g.controllers->pads[i];
        const i32 player = isAlone ? 0 : i;
        // Evaluated from the right: the pad's buttons join the player's word first, and that word
        // then joins the common one. With one player all four pads end up in word 0.
        g.tapped |= g.playerTapped[player] |= pad.pressed;
        g.held |= g.playerHeld[player] |= pad.held;
    }
}

void GameMenu_ClearInput() {
    GameGlobals& g = Globals();
    g.tapped = g.held = 0;
    std::fill(std::begin(g.playerTapped), std::end(g.playerTapped), 0);
    std::fill(std::begin(g.playerHeld), std::end(g.playerHeld), 0);
}

// Walks down to the deepest open menu and returns that menu's result. Parents are normally
// collapsed and don't react.
i32 GameMenu_ProcessInput(GameMenu* menu) {
    GameRng_Step(Globals().menuRngState);
    i32 result = MenuNothing;
    if (!has(*menu, MenuFlag::Collapsed) && !has(*menu, MenuFlag::SelfDrawn)) result = handle(*menu);
    // Tested after `handle`, so a child opened by this press is visited in the same frame. The
    // change of focus clears the input for it, unless it has KeepInput.
    if (!has(*menu, MenuFlag::ChildOpen) || !menu->child) return result;
    menu->child->parent = menu;
    return GameMenu_ProcessInput(menu->child);
}

void GameMenu_RunActive() {
    GameGlobals& g = Globals();
    if (g.pendingMenu) takePending(g);
    GameMenu* const menu = g.activeMenu;
    if (!menu) return;
    // Noted first, since a page may open a menu in the same record.
    const bool wasPage = menu->flags & MenuFlag::CallbackOnly;
    if (wasPage) takeFocus(*menu);
    if (menu->flags & (MenuFlag::CallbackOnly | MenuFlag::PerFrameCallback)) tell(*menu, 1);
    // Skipped if the handler has just made the menu a page or put another menu in its place.
    if (!wasPage && !(menu->flags & MenuFlag::CallbackOnly) && g.activeMenu == menu) runStandard(menu);
    if (GameMenu* const page = g.activeMenu; !wasPage && isPage(page)) {  // opened by a row, and shown immediately, since the menu isn't drawn any more
        takeFocus(*page);
        tell(*page, 1);
    }
    if (!(menu->flags & MenuFlag::OverScene)) {
        if (!g.menuScene) g.menuScene = 1;
        Game().renderFlags |= RenderFlag::Instances;
    }
    // Closing only sets a flag, and the menu is let go here. A menu that a handler has opened
    // instead isn't closed and stays.
    if (g.activeMenu && GameMenu_IsClosed(g.activeMenu)) g.activeMenu = nullptr;
}

void GameMenu_Open(GameMenu* menu) {
    GameMenu_ClearInput();
    menu->flags &= ~MenuFlag::Closed;
    Globals().activeMenu = menu;
    Globals().inputMenu = nullptr;  // makes `takeFocus` clear the input, even for a menu in the same record
}
void GameMenu_Close(GameMenu* menu) { menu->flags |= MenuFlag::Closed; }
bool GameMenu_IsClosed(const GameMenu* menu) { return menu->flags & MenuFlag::Closed; }

// Affects the colour only: `choose` refuses rows by RowLocked, not by these bits. One menu at a
// time can have grey rows.
void GameMenu_SetGreyedRows(GameMenu* menu, u32 rows) {
    Globals().greyedMenu = menu;
    Globals().greyedRows = rows;
}

i32 GameMenu_RowCount(const GameMenu* menu) {
    i32 count = 0;
    if (const GameMenuRow* const rows = menu->rows)
        while (!GameMenu_IsLastRow(rows[count])) ++count;
    return count;
}

i16 GameMenu_RowHeight(const GameMenu& menu) {
    constexpr i32 LongMenu = 9, SmallGap = 4;  // in a menu with the big font and more rows than LongMenu, the rows are closer together
    if (menu.flags & MenuFlag::SmallFont) return i16(Font_Metrics(Font::Small).lineHeight + SmallGap);
    return i16(Font_Metrics(Font::Big).lineHeight + (GameMenu_RowCount(&menu) > LongMenu ? 1 : 3));
}

// A collapsed menu counts as one row less TitleGap, which the title's gap makes up for: with a
// normal title the sum is two row heights.
void GameMenu_MeasureHeight(const GameMenu* menu, i16& height, bool followChain) {
    constexpr i16 TitleGap = 6, BigTitleGap = 9;
    const i16 row = GameMenu_RowHeight(*menu);
    if (menu->flags & MenuFlag::SingleRow)
        height = i16(height + row);
    else if (menu->flags & MenuFlag::Collapsed)
        height = i16(height + row - TitleGap);
    else
        height = i16(height + row * GameMenu_RowCount(menu));
    if (menu->titleText >= 0) height = i16(height + (menu->flags & MenuFlag::BigTitle ? Font_Metrics(Font::Big).lineHeight + BigTitleGap : row + TitleGap));
    if (followChain && has(*menu, MenuFlag::ChildOpen) && menu->child) GameMenu_MeasureHeight(menu->child, height, true);
}

void GameMenu_MeasureWidth(const GameMenu* menu, i16& width, bool followChain) {
    const i32 font = menu->flags & MenuFlag::SmallFont ? Font::Small : Font::Big;
    const auto raise = [&](i32 text, i32 in) { width = std::max(width, i16(Font_MeasureAll(Text_LookupString(text), in) + 1)); };
    // Text 0 is an empty row and adds no width. The lock bit is taken off, since it isn't part of
    // the text's number.
    for (i32 i = 0; i < GameMenu_RowCount(menu); ++i)
        if (const i32 text = menu->rows[i].text & ~MenuFlag::RowLocked) raise(text, font);
    if (menu->titleText >= 0) raise(menu->titleText, menu->flags & MenuFlag::BigTitle ? i32(Font::Big) : font);
    if (followChain && has(*menu, MenuFlag::ChildOpen) && menu->child) GameMenu_MeasureWidth(menu->child, width, true);
}

GameMenu* GameMenu_Build(MenuDepth::Type depth, const MenuPlan& plan, std::span<const u16> rows) {
    MenuSlot& slot = Menu_Block().menus[depth];
    // The array has one place more than MostRows, which keeps room for the end row. Rows beyond 24
    // are dropped.
    const i32 count = std::min<i32>(i32(rows.size()), MenuSlot::MostRows);
    // With three rows, row 0 leads up to (0 + 2) % 3 = 2, and row 2 leads down to 0. Left and
    // right stay on the row.
    for (i32 i = 0; i < count; ++i) slot.rows[i] = {rows[std::size_t(i)], u8((i + count - 1) % count), u8((i + 1) % count), u8(i), u8(i)};
    slot.rows[count] = {0xFFFF, 0, 0, 0, 0};
    // Clears the whole record, so flags and links to a child or parent of the last menu don't
    // carry over.
    slot.menu = {};
    if (Globals().greyedMenu == &slot.menu) GameMenu_SetGreyedRows(nullptr, 0);  // the grey rows belonged to the last menu in this record
    slot.menu.titleText = plan.title;
    slot.menu.posX = plan.x;
    slot.menu.posY = plan.y;
    slot.menu.flags = plan.flags;
    slot.menu.boxStyle = plan.boxStyle;
    slot.menu.onEvent = plan.onEvent;
    slot.menu.rows = slot.rows;
    return &slot.menu;
}

void GameMenu_OpenChild(GameMenu* parent, GameMenu* child) {
    parent->child = child;
    child->parent = parent;
    // Collapsed stops the parent's input, and ChildOpen makes the child reachable.
    parent->flags |= OpenFlags;
}

void GameMenu_CloseChild(GameMenu* child) {
    // The `child` pointer stays, but without ChildOpen the chain isn't followed any more.
    if (child->parent) child->parent->flags &= ~OpenFlags;
}
