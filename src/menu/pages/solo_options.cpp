// The pages for the options of a new seed.
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "menu/menu_sound.h"
#include "menu/pages/page_list.h"
#include "menu/pages/solo_pages.h"
#include "menu/text/menu_text.h"
#include "menu/text/ui_text.h"
#include "solo/options.h"

#include <algorithm>
#include <sstream>

using namespace ids;

namespace {

// `row` is the option's index in the list of all options, not its row on a page;
// `SoloOptions_OpenAt` translates between the two.
const SoloOption& optionAt(i32 row) { return SoloOptions_All()[std::size_t(row)]; }

// A negative `entry` gives the option's text alone; otherwise the entry's label and an empty line
// come first. The text is filtered line by line, so its line breaks are kept and the limit of 2000
// applies to each line.
std::string helpText(i32 option, i32 entry) {
    constexpr std::size_t LongestParagraph = 2000;
    const std::string& doc = optionAt(option).doc;
    std::istringstream lines(entry < 0 ? doc : optionAt(option).entries[std::size_t(entry)].label + "\n\n" + doc);
    std::string text;
    for (std::string line; std::getline(lines, line);) text += Text_FilterDrawable(line, LongestParagraph) + '\n';
    return text;
}

// Draws one frame of the help and handles its buttons. True means that the player went back.
// `first` is the top visible line and belongs to the caller, because it has to last from frame to
// frame.
bool showHelp(const std::string& title, const std::string& text, i32& first, u32 tapped) {
    constexpr i32 Visible = 11, Top = 56, Width = 416, LineHeight = 12;
    u32* const ot = Game().drawBuffer->menuOtEntry;
    // `last` is the furthest that `first` can go: 30 lines with 11 visible give 19. Up to 11 lines
    // give 0, which means no scroll bar and no scrolling.
    const i32 lines = Menu_DrawTextBlock(text, {48, Top, Width, Visible, first, TextColour::White}, ot), last = std::max(lines - Visible, 0);
    Menu_DrawCentredLines(title.c_str(), ot);
    if (last) Menu_DrawScrollBar(480, Top, Visible * LineHeight, lines, Visible, first, ot);
    PageList_DrawFooter(last ? "UP/DOWN: SCROLL  ^: BACK" : "^: BACK");
    // Runs after drawing, so a step shows in the next frame. Up and Down together cancel out.
    first = std::clamp(first + (tapped & PadBit::Down ? 1 : 0) - (tapped & PadBit::Up ? 1 : 0), 0, last);
    if (!(tapped & PageKey::Back)) return false;
    Menu_Play(Sound::MenuBack);
    return true;
}

void openHelp(i32 option, i32 entry = -1) {
    const std::string title = Solo_BuildOptionsView(option).title, text = helpText(option, entry);
    // The scroll position is held by a shared pointer, since the page and its `frame` can be built
    // again while the help is open; a plain copy would start at the top each time. Title and text
    // are made once, when the help opens.
    SoloPages_Open([title, text, first = std::make_shared<i32>()] { return Page{.frame = [=](u32 tapped) { return showHelp(title, text, *first, tapped); }}; });
}

// One row for two kinds of list: entries of a Set are switched on and off, the others have a
// weight. `isArmed` is shared by the rows of a list and is true after the first press of the reset
// button.
PageRow entryRow(i32 option, i32 entry, const std::shared_ptr<bool>& isArmed) {
    const SoloOptionEntryView view = SoloOptions_GetEntry(option, entry);
    PageRow row = {.label = Text_FilterDrawable(optionAt(option).entries[std::size_t(entry)].label, 50)};
    if (optionAt(option).kind == OptionKind::Set) {
        row.value = view.isOn ? "On" : "Off";
        row.choose = [=] { SoloOptions_ToggleEntry(option, entry); };
        row.square = [=] { openHelp(option, entry); };
        row.footer = "*: ON/OFF  [: HELP  ^: BACK";
        return row;
    }
    row.value = std::to_string(view.weight) + (view.isDefault ? "  default" : "");
    // Changing a weight takes back a reset that was begun, so the next press of the button asks
    // again instead of discarding the change.
    row.step = [=](i32 by) {
        *isArmed = false;
        SoloOptions_StepWeight(option, entry, by);
    };
    row.square = [=] {
        // `std::exchange` returns the old value: the first press turns false into true and does
        // nothing else, the second turns it back and resets the entries of the whole option, not
        // just this row.
        if (std::exchange(*isArmed, !*isArmed)) SoloOptions_ResetEntries(option);
    };
    // The square button is used for the reset here, so help is on SELECT, unlike in a Set.
    row.select = [=] { openHelp(option, entry); };
    row.footer = *isArmed ? "[: AGAIN TO RESET  ^: BACK" : "LEFT/RIGHT  [: RESET  ^: BACK";
    return row;
}

Page listPage(i32 option, const std::shared_ptr<bool>& isArmed) {
    constexpr i32 Visible = 9;
    const SoloOptionView view = Solo_BuildOptionsView(option);
    const i32 count = i32(optionAt(option).entries.size());
    const auto place = [&](i32 row) {
        // The tenth of 20 entries shows "Row 10/20."; a list of up to 9 fits on the page and shows
        // no place.
        return count > Visible ? UiText_MapPadGlyphs(" L1/R1: page. Row ") + std::to_string(row + 1) + '/' + std::to_string(count) + '.' : "";
    };
    const std::string what = optionAt(option).kind == OptionKind::Set ? " on." : UiText_MapPadGlyphs(" above 0. SELECT: help.");
    const std::string state = std::to_string(SoloOptions_SelectedCount(option)) + " of " + std::to_string(count) + what;
    Page page = {.title = view.title};
    for (i32 i = 0; i < count; ++i) {
        PageRow row = entryRow(option, i, isArmed);
        // While the option's value is refused, every row shows the reason instead of the count and
        // the place.
        row.hint = Text_FilterDrawable(view.isRefused ? view.message : state + place(i), LongestHint);
        page.rows.push_back(std::move(row));
    }
    return page;
}

void openList(i32 option) {
    // `isArmed` is made here and not in `listPage`, which would lose the first press whenever it
    // builds the page again. Each opened list starts unarmed.
    SoloPages_Open([option, isArmed = std::make_shared<bool>()] { return listPage(option, isArmed); });
}

PageRow optionRow(i32 option) {
    const SoloOption& own = optionAt(option);
    const SoloOptionView view = Solo_BuildOptionsView(option);
    PageRow row = {.label = Text_FilterDrawable(view.title, 40),
                   .value = Text_FilterDrawable(view.value, 64) + (own.isEdited() || own.kind == OptionKind::Weights ? "" : "  default")};
    row.hint = view.message.empty() ? UiText_MapPadGlyphs("\n[: what this option does.") : Text_FilterDrawable(view.message, LongestHint);
    row.square = [option] { openHelp(option); };
    row.grey = own.isForced();
    // Options with entries open a list. The others change in place, and choosing one is the same
    // as a step to the right.
    if (own.kind == OptionKind::Set || own.kind == OptionKind::Weights) {
        row.choose = [option] { openList(option); };
        row.footer = own.kind == OptionKind::Set ? "*: LIST  [: HELP  ^: BACK" : "*: OPEN  [: HELP  ^: BACK";
    } else {
        row.step = [option](i32 by) { SoloOptions_Step(option, by); };
        row.choose = [option] { SoloOptions_Step(option, 1); };
        row.footer = "LEFT/RIGHT  [: HELP  ^: BACK";
    }
    return row;
}

Page groupPage(const std::string& group) {
    Page page = {.title = Text_FilterDrawable(group, 40)};
    // The options are listed anew whenever the page is built, because the choices decide which of
    // them apply. The group can even become empty, hence the text below.
    for (const i32 option : SoloOptions_ListInGroup(group)) page.rows.push_back(optionRow(option));
    if (page.rows.empty()) {
        page.text = "Nothing to set here with the current choices.";
        page.footer = "^: BACK";
    }
    return page;
}

void openGroup(const std::string& group, i32 row = 0) {
    SoloPages_Open([group] { return groupPage(group); }, row);
}

// The most urgent state wins: with 6 options, 1 refused and 3 changed, the row shows "1 to fix".
// Once that is fixed it shows "3 changed", and with no changes "6 options".
std::string stateOf(const std::string& group) {
    const std::vector<i32> options = SoloOptions_ListInGroup(group);
    const auto refused = std::count_if(options.begin(), options.end(), [](i32 option) { return Solo_BuildOptionsView(option).isRefused; });
    const auto changed = std::count_if(options.begin(), options.end(), [](i32 option) { return optionAt(option).isEdited(); });
    if (refused) return std::to_string(refused) + " to fix";
    return changed ? std::to_string(changed) + " changed" : std::to_string(options.size()) + (options.size() == 1 ? " option" : " options");
}

// `whenSet` can't run while an option is refused. The player is taken to the first such option,
// and chooses "Continue" again after fixing it.
void goOn(const std::function<void()>& whenSet) {
    const i32 refused = SoloOptions_FirstRefusedOption();
    if (refused < 0)
        whenSet();
    else
        SoloOptions_OpenAt(refused);
}

Page groupsPage(const std::string& title, const std::function<void()>& whenSet) {
    Page page = {.title = title + " Options", .footer = "*: OPEN  ^: BACK"};
    for (const std::string& group : SoloOptions_ListGroups())
        page.rows.push_back(
            {.label = Text_FilterDrawable(group, 40), .value = stateOf(group), .hint = "\nOpen a group to change its options.", .choose = [group] {
                 openGroup(group);
             }});
    const bool isRefused = SoloOptions_FirstRefusedOption() >= 0;
    page.rows.push_back({.label = "Continue",
                         .hint = isRefused ? "A group has a value to fix first. Continue opens it." : "Continue to the custom tracks and the review.",
                         .choose = [whenSet] { goOn(whenSet); },
                         .footer = "*: CONTINUE  ^: BACK"});
    return page;
}

}  // namespace

// `option` must be a valid index; callers check for negative values first. The row is the option's
// place among those listed now: if the group lists 4, 7 and 9, option 7 opens at row 1. An option
// that isn't listed at the moment opens its group at the top.
void SoloOptions_OpenAt(i32 option) {
    const std::string& group = optionAt(option).group;
    const std::vector<i32> rows = SoloOptions_ListInGroup(group);
    const auto found = std::find(rows.begin(), rows.end(), option);
    openGroup(group, found == rows.end() ? 0 : i32(found - rows.begin()));
}

void SoloOptions_OpenGroups(const std::string& title, std::function<void()> whenSet) {
    // The page maker keeps its own copies of the title and `whenSet`, since the page outlives this
    // call.
    SoloPages_Open([title = Text_FilterDrawable(title, 40), whenSet = std::move(whenSet)] { return groupsPage(title, whenSet); });
}
