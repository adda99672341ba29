/*
 * Shows a stack of described pages over a game menu. Each frame asks the top entry of s_pages for
 * a fresh Page, lays it out around its cursor row, draws it, and only then hands the tapped
 * buttons to that row. Pages_Begin comes first, since it fills the stack, stores whenLeft and
 * installs the frame callback; whenLeft runs once the stack is empty. While s_typing is active,
 * buttons go to the text input and neither move the cursor nor leave the page.
 */
#include "menu/page.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "core/text_input.h"
#include "core/utf8.h"
#include "game/asks/menus.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/game_menu.h"
#include "menu/menu_sound.h"
#include "menu/pages/page_list.h"
#include "menu/pause_menu.h"
#include "menu/screens/main_menu.h"
#include "menu/text/menu_text.h"
#include "menu/text/ui_text.h"
#include "psx/gpu/widescreen.h"
#include "psx/pad/rebind.h"
#include "states/asks.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Top = 52, TextWidth = 420;

// The cursor is kept beside the maker because the Page itself is built anew each frame and forgets
// everything.
struct OpenPage {
    PageMaker make;
    i32 row = 0;
};
std::vector<OpenPage> s_pages;
void (*s_whenLeft)();

// Only one text is typed at a time, whichever page it belongs to. The field's callback is copied
// here because the Page that described it is gone after the frame.
struct {
    bool active, secret;
    char text[256];
    std::function<void(std::string_view)> done;
} s_typing;

u32* entry() { return Game().drawBuffer->menuOtEntry; }

struct Layout {
    i32 top, step, visible, first;
    i32 lineOf(i32 row) const { return top + step * (row - first); }
};

// Spreads the rows over the free height, at most 14 apart. With toLast = 120, 9 rows get 114 / 8 =
// 14; 13 rows give up the air at the foot and get 120 / 12 = 10; 20 rows would get 6, which is too
// close, so they scroll with a step of 11 and 120 / 11 + 1 = 11 visible rows.
Layout layOut(const Page& page, i32 row) {
    constexpr i32 AboveOneLine = 182, AboveTwo = 172, TextGap = 10, Closest = 9, Widest = 14, Air = 6, Scrolling = 11;
    // Looks at all rows and not just the chosen one, so the rows don't shift when the cursor
    // reaches a longer hint.
    const bool hasLongHints = std::ranges::any_of(page.rows, Menu_HintNeedsTwoLines, &PageRow::hint);
    const i32 top = page.text.empty() ? Top : Top + TextGap + Font_Metrics(Font::Big).lineHeight + Text_WrapOverflow(page.text.c_str(), TextWidth);
    const i32 count = i32(page.rows.size()), toLast = std::max((hasLongHints ? AboveTwo : AboveOneLine) - Font_Metrics(Font::Small).lineHeight - top, 0);
    // At least one step, so that a page with one row or none doesn't divide by zero.
    const i32 steps = std::max(count - 1, 1), loose = (toLast - Air) / steps;
    const i32 wanted = std::min(loose > Closest ? loose : toLast / steps, Widest), step = wanted < Closest ? Scrolling : wanted, visible = toLast / step + 1;
    return {top, step, visible, PageList_FirstVisible(row, count, visible)};
}

std::string typedText() {  // the part of the typed text around the cursor that fits the row; a secret text is shown as dots
    constexpr std::size_t Shown = 21;
    const std::string_view typed = s_typing.text;
    // The cursor counts bytes of the raw text. Converting only the part before it gives its place
    // in the converted text, whose length may differ.
    const std::string before = Utf8_ToAscii(typed.substr(0, std::size_t(TextInput_Cursor())));
    std::string text = Utf8_ToAscii(typed);
    if (s_typing.secret) text.assign(text.size(), '.');
    const std::size_t cursor = std::min(before.size(), text.size());
    text.insert(cursor, 1, Globals().frameCounter & frames(16) ? '_' : ' ');
    // With the cursor at 30 the shown part begins at 30 + 1 - 21 = 10, which puts the cursor mark
    // in the last of the 21 places. Below 21 the text is shown from its start.
    return text.substr(cursor < Shown ? 0 : cursor + 1 - Shown, Shown);
}

// A share of 128 fills 192 * 128 / 255 = 96 pixels. What is added later to the same ordering table
// entry is drawn earlier, so the black backing is added after the filled part.
void drawBar(i32 share, i32 y) {
    constexpr i16 Left = 284, Width = 192, Height = 6;
    constexpr i32 Full = 255;
    PrimArena& arena = Game().drawBuffer->primitives;
    Prim_AddRectF4({Left, i16(y + 1), i16(Width * share / Full), Height}, Font_Colours(TextColour::LightBlue).corner[0], entry(), arena);
    Prim_AddRectF4({Left, i16(y + 1), Width, Height}, BoxColour::Black, entry(), arena);
}

void markCapitals(const std::string& text, i32 y) {
    constexpr i32 Below = 8;
    const auto edge = [&text](std::size_t letter) {  // x of a letter's left edge, also in a wide picture
        // The value is aligned to the right, so a letter is placed by the width from it to the
        // end. If the whole text is 60 wide and the first two letters take 16, letter 2 begins 44
        // left of the right edge.
        const i32 fromRight = Font_MeasureAll(text.c_str(), Font::Small) - Font_MeasureText(text.c_str(), int(letter), Font::Small);
        return Widescreen_ScaleAbout(PageLine::Right - fromRight, PageLine::Right);
    };
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] < 'A' || text[i] > 'Z') continue;
        // One pixel is taken off the width, so the lines under neighbouring capitals stay apart.
        const ScreenRect line = {i16(edge(i)), i16(y + Below), i16(edge(i + 1) - edge(i) - 1), 1};
        Prim_AddRectF4(line, Font_Colours(TextColour::White).corner[0], entry(), Game().drawBuffer->primitives);
    }
}

void drawRow(const PageRow& row, i32 y, i32 step, bool isChosen, bool isCentred) {
    constexpr i32 Gap = 12;
    const bool isTyped = isChosen && s_typing.active, isRenamed = isTyped && row.field && row.field->bySelect;
    const std::string kept = row.field && row.field->takesAllLetters ? Utf8_ToAscii(row.value) : row.value;
    const std::string value = isTyped ? typedText() : kept, label = isRenamed ? "" : row.label;  // a name that is being typed also takes the label's space
    const i32 labelWidth = Font_ShownWidth(label, Font::Small);
    const u32 labelColour = Menu_RowColour(row.grey, isChosen), colour = row.grey ? labelColour : u32(TextColour::White);
    constexpr i32 Width = PageLine::Right - PageLine::Left;
    const TextMode mode = isChosen && !s_typing.active ? TextMode::Cycle : TextMode::Cut;
    const i32 x = isCentred ? PageLine::Middle : PageLine::Left;
    const u32 align = isCentred ? u32(TextColour::AlignCentre) : 0;
    UiText_DrawClipped(label, {x, y, Width, Font::Small, labelColour | align, mode, ScrollSlot::Line2}, entry());
    if (row.bar >= 0) drawBar(row.bar, y);
    // The value gets what the label leaves over; an empty label, as when a name is typed, gives it
    // nearly the whole row.
    const i32 width = Width - labelWidth - Gap;
    if (!value.empty()) UiText_DrawClipped(value, {PageLine::Right, y, width, Font::Small, colour | TextColour::AlignRight, mode, ScrollSlot::Line1}, entry());
    // The lines are placed by the width of the whole text, so they would miss their letters if the
    // value were clipped.
    if (row.field && row.field->marksCapitals && Font_ShownWidth(value, Font::Small) <= width) markCapitals(value, y);
    // The cursor can also stand on a row that only informs. Such a row gets no bar, which tells
    // the player that no button acts on it.
    const bool isMarked = row.grey || row.choose || row.step || row.square || row.select || row.field;
    if (isChosen && isMarked) PageList_DrawBar(y, std::min(step, 12), isCentred);
}

// Text about the buttons for a page and row that have no footer of their own.
std::string usualFooter(const Page& page, const PageRow* row) {
    std::string text;
    if (row && !row->grey && row->field && !row->field->bySelect)
        text = "*: TYPE";
    else if (row && !row->grey && row->choose)
        text = row->step ? "*: CHANGE" : "*: SELECT";
    else if (row && !row->grey && row->step)
        text = "LEFT/RIGHT: CHANGE";
    // A row with choose on a page that can be left gives "*: SELECT   ^: BACK". Without an action
    // and without a way back the text is empty, and draw then leaves the footer out.
    return text + (text.empty() || !page.canLeave ? "" : "   ") + (page.canLeave ? "^: BACK" : "");
}

// The row's own footer goes before the page's, and the usual text is the last resort. Typing
// overrides them all, because the buttons then mean something else.
std::string footerOf(const Page& page, const PageRow* row) {
    const std::string& own = row && !row->footer.empty() ? row->footer : page.footer;
    if (s_typing.active) {
        constexpr const char *Long = "Left/Right: Cursor *: Keep ^: Cancel", *Short = "*: SAVE   ^: CANCEL";  // Short: also fits if the keys have long names
        return own.empty() || !PageList_FooterFits(Long) ? Short : Long;
    }
    return own.empty() ? usualFooter(page, row) : own;
}

void draw(const Page& page, const Layout& layout, i32 row) {
    const i32 count = i32(page.rows.size());
    Menu_DrawCentredLines(page.title.c_str(), entry());
    if (!page.text.empty()) UiText_DrawWrappedBlock(page.text.c_str(), PageLine::Middle, Top + 4, TextWidth);
    for (i32 i = layout.first; i < std::min(layout.first + layout.visible, count); ++i)
        drawRow(page.rows[std::size_t(i)], layout.lineOf(i), layout.step, i == row, page.centred);
    if (count > layout.visible) Menu_DrawScrollBar(488, layout.top, layout.step * layout.visible, count, layout.visible, layout.first, entry());
    // Null on a page without rows; footerOf and usualFooter accept that.
    const PageRow* const chosen = count ? &page.rows[std::size_t(row)] : nullptr;
    if (const std::string footer = footerOf(page, chosen); !footer.empty()) PageList_DrawFooter(footer);
    if (chosen && !chosen->hint.empty()) Menu_DrawHint(chosen->hint, entry());
}

void beginTyping(const PageField& field, i32 y) {
    constexpr i32 Width = 276, Height = 12;
    s_typing.active = true;
    s_typing.secret = field.secret;
    s_typing.done = field.done;
    // copy returns how many bytes it wrote and adds no NUL, so its result is the place for the
    // NUL. One byte less than the buffer is copied to leave room for it.
    s_typing.text[field.text.copy(s_typing.text, sizeof s_typing.text - 1)] = 0;
    // The input edits s_typing.text in place, so the capacity must never exceed this buffer,
    // whatever the field asks for.
    TextInput_Begin(s_typing.text, std::min<i32>(field.capacity, sizeof s_typing.text), PageLine::Right - Width, y, Width, Height, field.secret);
    g_textEdit.takesAllLetters = field.takesAllLetters;
    g_textEdit.isTypedAnew = field.secret;  // typing usually replaces the whole secret text, since the player can't see the text
    TextInput_MarkDirty();                  // lets keys such as Left and Home move the cursor
}

void watchTyping(u32 tapped) {
    PageList_AnswerTyping(tapped);
    if (tapped & (PadBit::Left | PadBit::Right)) TextInput_MoveCursor(tapped & PadBit::Left ? -1 : 1);
    if (TextInput_Result() == TextInputResult::None) return;
    const bool confirmed = TextInput_Result() == TextInputResult::Confirmed;
    TextInput_Stop();
    s_typing.active = false;
    Menu_Play(confirmed ? Sound::MenuChoose : Sound::MenuBack);
    // The input is stopped and done is moved out before the call, so done may open pages or begin
    // other work. Cancelling drops done uncalled. The text is a view of the shared buffer, which
    // the next typing overwrites, so done must copy what it keeps.
    if (const auto done = std::exchange(s_typing.done, nullptr); done && confirmed) done(s_typing.text);
}

void confirm(const PageRow& row, i32 y) {
    // A row with nothing to confirm stays silent; only a grey row that would otherwise act plays
    // the refusing sound.
    if (!row.choose && !(row.field && !row.field->bySelect)) return;
    if (row.grey) return Menu_Play(Sound::MenuRefuse);
    Menu_Play(Sound::Type(row.sound));
    if (row.field && !row.field->bySelect)
        beginTyping(*row.field, y);
    else
        row.choose();
}

// At most one action runs per frame, and the order of the branches decides which. A change by left
// or right wins over square, SELECT and confirm; left wins if both directions are tapped.
void steerRow(const PageRow& row, i32 y, u32 tapped) {
    const u32 sideways = tapped & (PadBit::Left | PadBit::Right);
    const i32 by = row.bar >= 0 ? PageList_Turn(tapped) : sideways ? (sideways & PadBit::Left ? -1 : 1) : 0;
    if (row.step && !row.grey && by) {
        // A step that PageList_Turn yields without a tap of left or right makes no sound.
        if (sideways) Menu_Play(Sound::Type(row.stepSound));
        row.step(by);
    } else if (row.square && (tapped & PageKey::Square)) {
        Menu_Play(Sound::MenuChoose);
        row.square();
    } else if (row.select && (tapped & PadBit::Select)) {
        Menu_Play(Sound::MenuChoose);
        row.select();
    } else if (row.field && row.field->bySelect && (tapped & PadBit::Select)) {
        beginTyping(*row.field, y);
    } else if (tapped & PageKey::Confirm) {
        confirm(row, y);
    }
}

void leap(i32& row, i32 count, u32 tapped) {  // L1 and R1 move by several rows in a long list
    constexpr i32 Rows = 9;
    if (!(tapped & PadBit::MenuPage) || count <= Rows) return;
    // In a list of 20, R1 moves from row 5 to 14 and from there to 19, where the clamp stops it.
    row = std::clamp(row + (tapped & PadBit::L1 ? -Rows : Rows), 0, count - 1);
    Menu_Play(Sound::MenuMove);
}

// left runs while the page is still on top, and Page_Close then removes whatever is on top. So
// left must not open or close pages itself.
void goBack(const Page& page) {
    Menu_Play(Sound::MenuBack);
    if (page.left) page.left();
    Page_Close();
}

void steer(const Page& page, const Layout& layout, u32 tapped) {
    OpenPage& top = s_pages.back();
    // The row is copied before the cursor moves, so a button pressed in the same frame acts on the
    // row that was just drawn as chosen.
    const i32 count = i32(page.rows.size()), row = top.row;
    // One row with a square action is enough to take square from the back buttons on the whole
    // page, whichever row is chosen.
    const bool usesSquare = std::ranges::any_of(page.rows, [](const PageRow& each) { return bool(each.square); });
    // Comes before the check for going back, so that cancelling the typing doesn't also leave the
    // page.
    if (s_typing.active) return watchTyping(tapped);
    if (page.canLeave && (tapped & (usesSquare ? PageKey::Back & ~PageKey::Square : PageKey::Back))) return goBack(page);
    PageList_Move(top.row, count, tapped);
    leap(top.row, count, tapped);
    if (count) return steerRow(page.rows[std::size_t(row)], layout.lineOf(row), tapped);
    if (page.choose && (tapped & PageKey::Confirm)) {
        Menu_Play(Sound::MenuChoose);
        page.choose();
    }
}

// Needs at least one open page. A page with next is never drawn, and a page with frame does its
// own drawing and steering.
void run(u32 tapped) {
    const Page page = s_pages.back().make();  // a copy, since the page's functions may open and close pages
    if (page.next) return page.next();
    if (page.frame) {
        if (page.frame(tapped)) Page_Close();
        return;
    }
    i32& row = s_pages.back().row;
    // The new description may have fewer rows than the last one, or the opener may have asked for
    // a row past the end.
    row = std::clamp(row, 0, std::max(i32(page.rows.size()) - 1, 0));
    const Layout layout = layOut(page, row);
    draw(page, layout, row);
    // Steering comes last because it may open or close pages; the result shows in the next frame.
    steer(page, layout, tapped);
}

void frame(GameMenu*) {
    const u32 tapped = PageList_IsForAll() ? Globals().tapped : Globals().playerTapped[0];
    GameMenu_ClearInput();
    run(tapped);
    // The panel is added after the page's contents and so lies behind them.
    Menu_DrawScreenPanel(entry());
    if (Game().gameMode & GameMode::Paused)  // a bright picture of the paused game behind the page needs more shade
        Prim_AddTranslucentRect({19, 6, 474, 202}, BoxColour::Black, PrimBlend::Half, entry(), Game().drawBuffer->primitives);
}
}  // namespace

// whenLeft must not be null, since it is called without a check.
void Pages_Begin(const char* name, PageMaker first, void (*whenLeft)()) {
    s_pages.clear();
    s_pages.push_back({std::move(first)});
    s_whenLeft = whenLeft;
    MainMenu_OpenScreen(callback<frame>, name);
}

// Drops typed text without calling its done, and doesn't call left of any page. whenLeft comes
// last so that it can begin new pages without having them cleared.
void Pages_Leave() {
    if (std::exchange(s_typing.active, false)) TextInput_Stop();
    Controls_CancelRebind();
    s_pages.clear();
    s_whenLeft();
}

void Menus_LeavePages() {
    if (s_pages.empty()) return;
    // Pages that save in their left function don't get that call on this path.
    ConfigIni_Save();  // keeps what was changed on the pages
    Pages_Leave();
}

// Acts only if the active menu is the one that shows the pages. It makes way for the pause menu in
// a paused game or for the main menu on its level; elsewhere no menu follows.
void Menus_FollowState(GameState& game) {
    GameMenu* const menu = Globals().activeMenu;
    if (!menu || !(menu->onEvent == callback<frame>)) return;
    GameMenu_Close(menu);
    if (game.gameMode & GameMode::Paused) return GameMenu_Open(PauseMenu_SelectForMode());
    if (game.levelId == Level::MainMenu) MainMenu_Open();
}

// Adding to the vector may move its elements, so no reference to an OpenPage may be used after
// this call.
void Page_Open(PageMaker page, i32 row) { s_pages.push_back({std::move(page), row}); }

void Page_Close() {
    s_pages.pop_back();
    // whenLeft has to replace or close the menu, because run can't work with an empty stack.
    if (s_pages.empty()) s_whenLeft();
}

void Page_Tell(std::string title, std::string message) {
    Page_Open(
        [title = std::move(title), message = std::move(message)] { return Page{.title = title, .text = message, .footer = "*: OK", .choose = Page_Close}; });
}

void Page_Ask(std::string title, std::string question, std::string_view yes, std::function<void()> whenYes) {
    Page_Open([title = std::move(title), question = std::move(question), footer = "*: " + std::string(yes) + "   ^: CANCEL", whenYes = std::move(whenYes)] {
        return Page{.title = title, .text = question, .footer = footer, .choose = [whenYes] {
                        // The question closes first, so a page opened by whenYes stays on top. If
                        // the question was the last page, whenLeft therefore runs before whenYes.
                        Page_Close();
                        whenYes();
                    }};
    });
}
