/*
 * Provides what the tabs share: a searchable list on the left, a card beside it, and a popup that
 * goes before both. A tab fills its `ModsList` and then in each frame steers it, draws it and
 * draws the footer; the chosen index refers to the entries as they were filled. The popup is a
 * single stored function that keeps its state in its captures and is called once per frame until
 * it returns true. `ModsPopup::frame` has to run before the tab, since the list and the tabs ask
 * `isDrawn` whether to leave the buttons and the card alone.
 */
#include "menu/pages/mods_tabs.h"

#include "ap/runtime/requirement_text.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/text.h"
#include "core/text_input.h"
#include "core/utf8.h"
#include "game/draw/icon_pieces.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/engine/text/game_text.h"
#include "menu/menu_sound.h"
#include "menu/pages/page_list.h"
#include "menu/text/menu_text.h"
#include "menu/text/ui_text.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 ListLeft = 28, ListWidth = 210, RowHeight = 12, VisibleRows = 9;

u32* entry() { return Game().drawBuffer->menuOtEntry; }
}  // namespace

// Keeps the cursor on the same entry when the contents change. The key has to be read before
// `m_entries` is replaced; if it is gone afterwards, the cursor stays at its row number, limited
// to the new length.
void ModsList::fill(std::vector<Entry> entries) {
    const i32 before = chosen();
    const std::string key = before >= 0 ? m_entries[std::size_t(before)].key : "";
    m_entries = std::move(entries);
    m_folded.clear();
    // `m_folded` runs parallel to `m_entries`. The line break keeps a search from matching across
    // the end of the title and the start of the other text.
    for (const Entry& each : m_entries) m_folded.push_back(Str_Lower(Utf8_ToAscii(each.title + "\n" + each.more)));
    filter();
    choose(key);
}

// Does nothing if the key is hidden by the search or doesn't exist.
void ModsList::choose(const std::string& key) {
    const auto found = std::ranges::find_if(m_visible, [&](i32 i) { return m_entries[std::size_t(i)].key == key; });
    if (found != m_visible.end()) m_row = i32(found - m_visible.begin());
}

// Rebuilds `m_visible`, the indices of the matching entries. An empty search is found in every
// text, so the whole list shows.
void ModsList::filter() {
    const std::string search = Str_Lower(m_search);
    m_visible.clear();
    for (std::size_t i = 0; i < m_entries.size(); ++i)
        if (m_folded[i].find(search) != std::string::npos) m_visible.push_back(i32(i));
    // With 3 matches a cursor at row 7 moves to row 2. The inner `max` keeps the upper limit at 0
    // for an empty list, as `clamp` needs limits in order.
    m_row = std::clamp(m_row, 0, std::max(i32(m_visible.size()) - 1, 0));
}

// Filters the list after every letter. If something else ends the text input, the typing ends here, too, and the filter stays.
void ModsList::type(u32 tapped) {
    if (!TextInput_IsActive()) return void(m_isTyping = false);
    PageList_AnswerTyping(tapped);
    // Emptying the buffer makes the comparison below see a change, so cancelling also removes the
    // filter.
    if (TextInput_Result() == TextInputResult::Cancelled) m_typed[0] = 0;
    if (m_search != m_typed) {
        m_search = m_typed;
        filter();
    }
    if (TextInput_Result() == TextInputResult::None) return;
    TextInput_Stop();
    m_isTyping = false;
}

// Returns true when the tap belongs to the text input; the tab must then ignore it for its own
// actions.
bool ModsList::steer(u32 tapped) {
    constexpr i32 X = 100, Y = 196, Width = 312, Height = 12;
    if (m_isTyping) {
        type(tapped);
        return true;
    }
    if (ModsPopup::isDrawn()) return false;  // the popup gets the buttons
    const i32 count = i32(m_visible.size());
    PageList_Move(m_row, count, tapped);
    // The test of `count` keeps the upper limit from becoming -1. Pages are 9 rows: with 20
    // entries, Right on row 15 gives 24, which is limited to 19.
    if ((tapped & (PadBit::Left | PadBit::Right)) && count) {
        m_row = std::clamp(m_row + (tapped & PadBit::Left ? -VisibleRows : VisibleRows), 0, count - 1);
        Menu_Play(Sound::MenuMove);
    }
    // An empty list has no pages to turn, so left and right change the tab.
    if ((tapped & (PadBit::Left | PadBit::Right)) && m_entries.empty()) Mods_TurnTab(tapped & PadBit::Left ? -1 : 1);
    if (!(tapped & PadBit::R2)) return false;
    // The input writes into `m_typed`, which `type` compares with `m_search` in the following
    // frames.
    TextInput_Begin(m_typed, sizeof m_typed, X, Y, Width, Height, false);
    m_isTyping = true;
    Menu_Play(Sound::MenuChoose);
    return true;
}

static void drawEmptyList(const char* text, const std::string& otherWay) {
    constexpr i32 Line = 76, Below = 34, Width = 440, MostLines = 3;
    // `more` moves the second text down by what the first one needed beyond its line.
    const i32 more = UiText_DrawWrappedShort(text, PageLine::Middle, Line, Width);
    Menu_DrawTextBlock(otherWay, {PageLine::Middle, Line + more + Below, Width, MostLines, 0, TextColour::White | TextColour::AlignCentre}, entry());
}

void ModsList::draw(const std::function<ModsRow(i32)>& rowOf, const char* whenEmpty, const char* otherWay) const {
    constexpr i32 Gap = 4;
    const i32 count = i32(m_visible.size()), first = PageList_FirstVisible(m_row, count, VisibleRows);
    // An empty list shows the tab's own text; a search without matches offers to search again.
    if (!count) return m_search.empty() ? drawEmptyList(whenEmpty, otherWay) : drawEmptyList("No search matches", UiText_MapPadGlyphs("R2: Search again"));
    for (i32 i = first; i < std::min(first + VisibleRows, count); ++i) {
        const ModsRow row = rowOf(m_visible[std::size_t(i)]);
        // Space kept free for the mark: one that is 30 wide takes 38 with its gaps, which leaves
        // 210 - 8 - 38 = 164 for the title.
        const i32 y = ModsCard::Top + RowHeight * (i - first), marked = row.mark.empty() ? 0 : Font_ShownWidth(row.mark, Font::Small) + 2 * Gap;
        const u32 colour = Menu_RowColour(row.isGrey, i == m_row);
        // Only the row under the cursor scrolls a long title, so one scroll slot is enough for the
        // list.
        const TextMode mode = i == m_row ? TextMode::Cycle : TextMode::Cut;
        UiText_DrawClipped(Text_Foreign(row.title), {ListLeft + Gap, y, ListWidth - 2 * Gap - marked, Font::Small, colour, mode, ScrollSlot::Line1}, entry());
        if (marked) Font_DrawString(row.mark.c_str(), ListLeft + ListWidth - Gap, y, Font::Small, colour | TextColour::AlignRight, entry());
        if (i == m_row) Menu_DrawHighlight({ListLeft, i16(y - 2), ListWidth, RowHeight}, 0, entry());
    }
    Menu_DrawScrollBar(ListLeft + ListWidth + Gap, ModsCard::Top - 2, RowHeight * VisibleRows, count, VisibleRows, first, entry());
}

void ModsList::drawFooter(const std::string& text) const {
    constexpr i32 BesideTitle = 176;
    if (m_isTyping) return UiText_DrawClipped("Search: " + m_search + "_", {PageLine::Middle, 198, 464, Font::Small, TextColour::AlignCentre}, entry());
    const i32 count = i32(m_visible.size());
    std::string place = count ? std::to_string(m_row + 1) + '/' + std::to_string(count) : "";
    if (count > VisibleRows) place = "< " + place + " >";  // the arrows show that left and right turn the pages
    // The search stays visible after typing has ended, since its filter stays too. Row 12 of 20
    // with the search "abc" gives: < 12/20 >  "abc".
    if (!m_search.empty()) place += (place.empty() ? "\"" : "  \"") + m_search + '"';
    UiText_DrawClipped(place, {PageLine::Right, 26, BesideTitle, Font::Small, TextColour::White | TextColour::AlignRight}, entry());
    // Passes on where the footer begins. The page draws its message after the tab and puts a long
    // one above this line.
    Mods_KeepFree(PageList_DrawFooter(text, m_visible.empty() || !Mods_HasLongMessage()));
}

static void drawCardLine(i32 y, const std::string& text, u32 colour) {
    constexpr i32 Lines = ScrollSlot::Notice - ScrollSlot::Card0, Height = 10;
    // Derives the scroll slot from the height, so that lines on one card scroll independently:
    // offsets 0, 11 and 22 give slots 0, 1 and 2. The remainder keeps the slot below `Notice`.
    const i32 slot = ScrollSlot::Card0 + (y - ModsCard::Top) / Height % Lines;
    UiText_DrawClipped(text, {ModsCard::Middle, y, ModsCard::Width, Font::Small, colour | TextColour::AlignCentre, TextMode::Cycle, slot}, entry());
}

void ModsCard::line(i32 y, const std::string& text, u32 colour) { drawCardLine(y, text, colour); }
// For names and titles from outside the menu, which go through `Text_Foreign` first; `line` draws
// its text as it is.
void ModsCard::userLine(i32 y, const std::string& text, u32 colour) { drawCardLine(y, Text_Foreign(text), colour); }
void ModsCard::userText(i32 y, const std::string& text, i32 lines) {
    Menu_DrawTextBlock(Text_Foreign(text), {Middle, y, Width, lines, 0, TextColour::AlignCentre, true}, entry());
}

void ModsCard::picture(const IconEntry* icon, i32 y) {
    constexpr i32 Full = 4096, TextBelow = 16;
    constexpr IconColours Plain = {{0x808080, 0x808080, 0x808080, 0x808080}};
    if (!icon) return line(y + TextBelow, "No picture", TextColour::Grey);
    const i32 width = icon->layout.u1 - icon->layout.u0;
    Prim_AddIconGT4(icon, Middle - width / 2, y, Game().drawBuffer->primitives, entry(), Plain, 0, Full);
}

void ModsCard::racerBase(i32 y, i32 character) {
    // The cast turns a negative number into a very large one, so a single comparison rejects both
    // ends of the range.
    if (u32(character) < std::size(RacerNames)) line(y, "Based on " + std::string(RacerNames[character]));
}

void ModsCard::action(const std::string& state, const std::string& button) {
    constexpr i32 StateLine = 156, ButtonLine = 168;
    line(StateLine, state, TextColour::White);
    if (!button.empty()) line(ButtonLine, UiText_MapPadGlyphs(button), TextColour::Orange);
}

namespace {
struct {
    std::function<bool(u32)> frame;
    u32 number = 0;        // counts the calls of `run`, since a popup may open another popup
    bool isDrawn = false;  // stays true for the rest of the frame in which the popup closes
} s_popup;
constexpr i32 PopupTop = 86;

// Confirm goes first if both buttons are tapped, as in the callers, so sound and action agree.
bool isAnswered(u32 tapped) {  // also plays the sound
    if (!(tapped & (PageKey::Confirm | PageKey::Back))) return false;
    Menu_Play(tapped & PageKey::Confirm ? Sound::MenuChoose : Sound::MenuBack);
    return true;
}
}  // namespace

// Replaces the current popup. The raised number tells `frame` that this happened while a popup's
// function was running.
void ModsPopup::run(std::function<bool(u32)> frame) {
    s_popup.frame = std::move(frame);
    ++s_popup.number;
}
void ModsPopup::close() { run(nullptr); }
bool ModsPopup::isDrawn() { return s_popup.isDrawn; }

// `choices` must not be empty, since Confirm reads the chosen one. The row is kept in the function
// itself, so each newly opened popup starts at the first choice.
void ModsPopup::choose(std::vector<ModsChoice> choices) {
    run([choices = std::move(choices), row = 0](u32 tapped) mutable {
        const i32 count = i32(choices.size());
        for (i32 i = 0; i < count; ++i) {
            const i32 y = PopupTop + RowHeight * i;
            ModsCard::line(y, choices[std::size_t(i)].label, i == row ? TextColour::White : TextColour::Orange);
            if (i == row) Menu_DrawHighlight({ModsCard::Middle - ModsCard::Width / 2, i16(y - 2), ModsCard::Width, RowHeight}, 0, entry());
        }
        PageList_DrawFooter("* OK  ^ Close");
        PageList_Move(row, count, tapped);
        if (!isAnswered(tapped)) return false;
        // The choice may open another popup here; returning true afterwards doesn't close that
        // one.
        if (tapped & PageKey::Confirm) choices[std::size_t(row)].choose();
        return true;
    });
}

void ModsPopup::ask(std::string question, std::function<void()> whenYes) {
    run([question = std::move(question), whenYes = std::move(whenYes)](u32 tapped) {
        UiText_DrawWrappedBlock(question.c_str(), ModsCard::Middle, PopupTop + 20, ModsCard::Width);
        PageList_DrawFooter("* Yes  ^ No");
        if (!isAnswered(tapped)) return false;
        if (tapped & PageKey::Confirm) whenYes();
        return true;
    });
}

static std::vector<std::string> pagesOf(std::string text) {
    constexpr std::size_t Longest = 360;  // characters that usually fit the box
    std::vector<std::string> pages;
    while (text.size() > Longest) {
        // Cuts at the last space up to position 360. With a space at 355, a text of 800 characters
        // gives a page of 355 and leaves 444, as the space itself is dropped. Without a usable
        // space it cuts at 360 and drops nothing.
        const std::size_t space = text.rfind(' ', Longest), end = space == text.npos || !space ? Longest : space;
        pages.push_back(text.substr(0, end));
        text.erase(0, end + (end == space));
    }
    // Added even when the text is empty, so there is at least one page and the remainder in `read`
    // never divides by 0.
    pages.push_back(std::move(text));
    return pages;
}

void ModsPopup::read(std::string text) {  // shows a text in place of the list and the card, on several pages if the text is long
    run([pages = pagesOf(std::move(text)), page = std::size_t(0)](u32 tapped) mutable {
        constexpr i32 Width = 440;
        // Left adds the number of pages less one, because the unsigned page can't go below 0: with
        // 3 pages, page 0 becomes (0 + 2) % 3 = 2.
        if (tapped & (PadBit::Left | PadBit::Right)) page = (page + (tapped & PadBit::Left ? pages.size() - 1 : 1)) % pages.size();
        Font_DrawWrapped(pages[page].c_str(), PageLine::Middle, ModsCard::Top + 8, Width, Font::Small, TextColour::White | TextColour::AlignCentre);
        Menu_DrawBox({24, ModsCard::Top - 4, 464, 116}, BoxStyle::NoShadow | BoxStyle::Opaque, entry());
        const std::string place = "Left/Right: Page " + std::to_string(page + 1) + "/" + std::to_string(pages.size()) + "   ";
        PageList_DrawFooter((pages.size() > 1 ? place : "") + "^ Close");
        return isAnswered(tapped);
    });
}

// Returns true if a popup had this frame, also when it has just closed, so that the page doesn't
// use the same tap again.
bool ModsPopup::frame(u32 tapped) {
    s_popup.isDrawn = s_popup.frame != nullptr;
    if (!s_popup.isDrawn) return false;
    const u32 number = s_popup.number;
    auto frame = std::move(s_popup.frame);  // moved out, since the function may open another popup
    s_popup.frame = [](u32) { return false; };
    const bool isClosed = frame(tapped);
    // Puts the function back only if no other popup was opened or closed during the call. If
    // number 4 opens number 5, the numbers differ, the new function stays, and the old one ends
    // with this scope.
    if (s_popup.number == number) s_popup.frame = isClosed ? nullptr : std::move(frame);
    return true;
}
