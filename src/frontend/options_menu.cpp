/*
 * Runs the options as a list of pages, where a page is either a set of config entries handled here
 * or has its own open and frame functions. `OptionsMenu_OpenTop` fills `s_menu`, which holds all
 * state between frames, and `frame` uses it to pick the list, an own page or `runSettings`.
 * Changes to switches and numbers act on the config entries at once, while typed text waits in a
 * buffer until it is confirmed. Going back from a settings page or from the list saves the config.
 */
#include "frontend/options_menu.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/settings_steps.h"
#include "core/text_input.h"
#include "core/version.h"
#include "core/window_services.h"
#include "frontend/cheats_page.h"
#include "frontend/options_pages.h"
#include "frontend/sound_page.h"
#include "frontend/text/menu_text.h"
#include "frontend/text/option_text.h"
#include "game/draw/font.h"
#include "game/draw/menu/main_menu.h"
#include "game/draw/menu_box.h"
#include "game/engine/fake_dax_import.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_menu.h"
#include "game/engine/sound.h"

#include <algorithm>
#include <string>

using namespace ids;

namespace {
// `name` must equal the page's name in the layout, since `ownPage` finds it that way. `frame`
// returns true when the page is done and the list should come back.
struct OwnPage {
    std::string_view name;
    void (*open)();
    bool (*frame)(u32 tapped);
};
constexpr OwnPage OwnPages[] = {{"Sound", SoundPage_Open, SoundPage_Frame}, {"Cheats", CheatsPage_Open, CheatsPage_Frame}};

struct Menu {
    std::vector<OptionsPage> pages;
    i32 page = 0, row = 0;
    bool pageOpen = false;
    const OwnPage* own = nullptr;
    // Not null only while text is typed; `runSettings` then gives the pad to `watchTyping` alone.
    const ConfigEntry* edited = nullptr;
    char typed[128] = {};
    void (*whenLeft)() = nullptr;
};
Menu s_menu;

u32* entry() { return Game().drawBuffer->menuOtEntry; }
void play(Sound::Type sound) { Sound_PlayEffectDefault(sound, SoundPlain); }

const OwnPage* ownPage(std::string_view name) {
    const auto* const found = std::find_if(std::begin(OwnPages), std::end(OwnPages), [name](const OwnPage& page) { return page.name == name; });
    return found == std::end(OwnPages) ? nullptr : found;
}

void moveIn(i32& row, i32 count, u32 tapped) {
    if (!(tapped & (PadBit::Up | PadBit::Down)) || !count) return;
    // Up adds `count - 1` rather than -1 to keep the remainder from going negative: with 5 rows,
    // Up from row 0 gives 4 % 5 = 4. An empty list has returned by now, as it would divide by
    // zero.
    row = (row + (tapped & PadBit::Up ? count - 1 : 1)) % count;
    play(Sound::MenuMove);
}

void drawBar(i32 y) { Menu_DrawHighlight({36, i16(y - 2), 440, 12}, 0, entry()); }

// ---- typing

void beginTyping(const ConfigEntry& item, i32 y) {
    constexpr i32 Left = 200, Width = 276, Height = 12;
    s_menu.edited = &item;
    const std::string_view text = item.text();
    // `copy` writes no terminator but returns the number of characters copied, at most 127, which
    // is where the 0 goes.
    s_menu.typed[text.copy(s_menu.typed, sizeof s_menu.typed - 1)] = 0;
    const i32 capacity = std::min<i32>(item.maximum, sizeof s_menu.typed);
    TextInput_Begin(s_menu.typed, capacity, Left, y, Width, Height, std::string_view(item.key) == "password");
}

void watchTyping(u32 tapped) {
    // The pad sets the same result that is read below, so typing has a single way to end.
    if (tapped & (PadBit::Cross | PadBit::Start)) TextInput_SetResult(TextInputResult::Confirmed);
    if (tapped & PadBit::Triangle) TextInput_SetResult(TextInputResult::Cancelled);
    if (TextInput_Result() == TextInputResult::None) return;
    const bool confirmed = TextInput_Result() == TextInputResult::Confirmed;
    // The text is taken over before typing stops and `edited` is cleared; a cancel leaves the
    // entry as it was.
    if (confirmed) Config_SetText(*s_menu.edited, s_menu.typed);
    TextInput_Stop();
    ConfigIni_Save();
    s_menu.edited = nullptr;
    play(confirmed ? Sound::MenuChoose : Sound::MenuBack);
}

// What is typed stands in the row until it is confirmed.
std::string typedText() {
    constexpr std::size_t Shown = 20;
    std::string text = s_menu.typed;
    if (std::string_view(s_menu.edited->key) == "password") text.assign(text.size(), '.');
    // Only the last 20 characters are shown, so the end stays in view: of 25, the first 5 are cut.
    // The cursor is on for 16 frames and off for 16.
    return text.substr(text.size() - std::min(text.size(), Shown)) + (Game().frameCount & 16 ? "_" : "");
}

// ---- a page of settings

void stepBack(const ConfigEntry& item, i32 before) {  // choosing goes around where left and right stop
    if (item.number() != before) return;
    // Runs only if the step up changed nothing, so the value was at its top. It steps down until
    // the value stops changing: from 3 through 2 and 1 to 0, where one more step has no effect.
    // Starting `last` at `before - 1` lets the loop begin.
    for (i32 last = before - 1; last != item.number();) {
        last = item.number();
        Settings_StepValue(item.number(), -1);
    }
}

void choose(const ConfigEntry& item, i32 y) {
    switch (item.kind) {
    case ConfigKind::Switch: item.flag() = !item.flag(); break;
    // Returns without the sound, which `watchTyping` plays when typing ends.
    case ConfigKind::Text: return beginTyping(item, y);
    case ConfigKind::Action: FakeDaxImport_Run(); break;
    default: {
        const i32 before = item.number();
        Settings_StepValue(item.number(), 1);
        stepBack(item, before);
    }
    }
    play(Sound::MenuChoose);
}

void step(const ConfigEntry& item, i32 by) {
    // Left always turns a switch off and right turns it on, unlike `choose`, which toggles it.
    // Texts and actions ignore both directions.
    if (item.kind == ConfigKind::Switch)
        item.flag() = by > 0;
    else if (item.kind == ConfigKind::Choice || item.kind == ConfigKind::Number)
        Settings_StepValue(item.number(), by);
    else
        return;
    play(Sound::MenuMove);
}

void runSettings(const OptionsPage& page, u32 tapped) {
    constexpr i32 Top = 52, Left = 44, Right = 472, Step = 11, VisibleRows = 11;
    Menu& m = s_menu;
    // Keeps the chosen row in the middle except near the ends: of 20 items, row 10 puts item 5
    // first, while row 18 would give 13 and is held at 9.
    const i32 count = i32(page.items.size()), first = std::clamp(m.row - VisibleRows / 2, 0, std::max(count - VisibleRows, 0));
    Menu_DrawCentredLines(page.name, entry());
    for (i32 i = first; i < std::min(first + VisibleRows, count); ++i) {
        const ConfigEntry& item = *page.items[std::size_t(i)];
        const i32 y = Top + Step * (i - first);
        Font_DrawString(item.label, Left, y, Font::Small, i == m.row ? TextColour::White : TextColour::Orange);
        if (&item == m.edited)
            Font_DrawString(typedText().c_str(), Right, y, Font::Small, TextColour::White | TextColour::AlignRight);
        else
            Options_DrawValue(item, Right, y, entry(), false, {});
        if (i == m.row) drawBar(y);
    }
    Menu_DrawScrollBar(480, Top, Step * VisibleRows, count, VisibleRows, first, entry());
    // There is at least one item, since `OptionsMenu_OpenTop` drops empty pages that have no
    // functions of their own.
    const ConfigEntry& item = *page.items[std::size_t(m.row)];
    Options_ShowDescriptionFor(item.key, entry());

    if (m.edited) return watchTyping(tapped);
    moveIn(m.row, count, tapped);
    if (tapped & (PadBit::Left | PadBit::Right)) step(item, tapped & PadBit::Left ? -1 : 1);
    if (tapped & PadBit::MenuConfirm) choose(item, Top + Step * (m.row - first));
    if (tapped & PadBit::MenuBack) {
        play(Sound::MenuBack);
        ConfigIni_Save();
        m.pageOpen = false;
    }
}

// ---- the list of pages

void leave() {
    play(Sound::MenuBack);
    Window_SavePlacement();
    ConfigIni_Save();
    // Called without a test for null, so whoever opens the menu must pass a function.
    s_menu.whenLeft();
}

void openPage() {
    Menu& m = s_menu;
    play(Sound::MenuChoose);
    m.pageOpen = true;
    // The row of the page before may lie beyond the end of this one. `page` is kept, so the list
    // comes back at the same place.
    m.row = 0;
    m.own = ownPage(m.pages[std::size_t(m.page)].name);
    if (m.own) m.own->open();
}

void runList(u32 tapped) {
    constexpr i32 Top = 56, Step = 13, VersionLine = 192;
    Menu& m = s_menu;
    Menu_DrawCentredLines("OPTIONS", entry());
    for (i32 i = 0; i < i32(m.pages.size()); ++i) {
        const i32 y = Top + Step * i;
        Font_DrawString(m.pages[std::size_t(i)].name, 256, y, Font::Small,
                        (i == m.page ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignCentre));
        if (i == m.page) drawBar(y);
    }
    Font_DrawString("Zantro v1.21.2", 256, VersionLine, Font::Small, TextColour::Grey | TextColour::AlignCentre);
    moveIn(m.page, i32(m.pages.size()), tapped);
    if (tapped & PadBit::MenuConfirm) openPage();
    if (tapped & PadBit::MenuBack) leave();
}

void frame(GameMenu*) {
    Menu& m = s_menu;
    const u32 tapped = Globals().playerTapped[0];
    if (!m.pageOpen)
        runList(tapped);
    else if (m.own)
        m.pageOpen = !m.own->frame(tapped);
    else
        runSettings(m.pages[std::size_t(m.page)], tapped);
    GameMenu_ClearInput();
    Menu_DrawScreenPanel(entry());
    if (Game().gameMode & GameMode::Paused)  // a bright race behind it needs more shade
        Prim_AddTranslucentRect({19, 6, 474, 202}, BoxColour::Black, PrimBlend::Half, entry(), Game().drawBuffer->primitives);
}
}  // namespace

void OptionsMenu_OpenTop(void (*whenLeft)()) {
    s_menu = {};
    s_menu.whenLeft = whenLeft;
    s_menu.pages = OptionsMenu_BuildLayout();
    // Own pages stay even without items, as they don't use them; `runSettings` would read past the
    // end of an empty page.
    std::erase_if(s_menu.pages, [](const OptionsPage& page) { return page.items.empty() && !ownPage(page.name); });
    MainMenu_OpenScreen(frame);
}
