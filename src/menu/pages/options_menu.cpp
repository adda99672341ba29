#include "menu/pages/options_menu.h"

#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "core/version.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/game_menu.h"
#include "menu/pages/backups_page.h"
#include "menu/pages/cheats_page.h"
#include "menu/pages/controls_menu.h"
#include "menu/pages/mods_page.h"
#include "menu/pages/options_pages.h"
#include "menu/pages/page_list.h"
#include "menu/pages/setting_row.h"
#include "menu/pages/sound_page.h"
#include "menu/screens/main_menu.h"
#include "menu/text/menu_text.h"
#include "menu/text/option_text.h"
#include "renderer/window_services.h"

#include <algorithm>
#include <string_view>

using namespace ids;

namespace {
struct OwnPage {
    std::string_view name;
    void (*open)();
    bool (*frame)(u32 tapped);  // true when it was left
    bool atTitleOnly = false;
};
constexpr OwnPage OwnPages[] = {
    {"Sound", SoundPage_Open, SoundPage_Frame},       {"Cheats", CheatsPage_Open, CheatsPage_Frame}, {"Controls", ControlsMenu_Open, ControlsMenu_Frame},
    {"Backups", BackupsPage_Open, BackupsPage_Frame}, {"Mods", ModsPage_Open, ModsPage_Frame, true},
};

struct Menu {
    std::vector<OptionsPage> pages;
    i32 page = 0, row = 0;
    bool pageOpen = false;
    const OwnPage* own = nullptr;
    void (*whenLeft)() = nullptr;
};
Menu s_menu;

u32* entry() { return Game().drawBuffer->menuOtEntry; }
void play(Sound::Type sound) { Sound_PlayEffectDefault(sound, SoundPlain); }
bool isAtTitle() { return !(Game().gameMode & GameMode::Paused); }

const OwnPage* ownPage(std::string_view name) {
    const auto* const found = std::find_if(std::begin(OwnPages), std::end(OwnPages), [name](const OwnPage& page) { return page.name == name; });
    return found == std::end(OwnPages) ? nullptr : found;
}

// ---- a page of settings

void runSettings(const OptionsPage& page, u32 tapped) {
    constexpr i32 Top = 52, Step = 11, VisibleRows = 11;
    Menu& m = s_menu;
    const i32 count = i32(page.items.size()), first = PageList_FirstVisible(m.row, count, VisibleRows);
    const auto lineOf = [first](i32 row) { return Top + Step * (row - first); };
    Menu_DrawCentredLines(page.name, entry());
    for (i32 row = first; row < std::min(first + VisibleRows, count); ++row) SettingRow_Draw(*page.items[std::size_t(row)], lineOf(row), row == m.row);
    Menu_DrawScrollBar(488, Top, Step * VisibleRows, count, VisibleRows, first, entry());
    const ConfigEntry& item = *page.items[std::size_t(m.row)];
    Options_ShowDescriptionFor(item.key, entry());

    if (SettingRow_IsTyping()) return SettingRow_WatchTyping(tapped);
    if (tapped & PadBit::MenuBack) {
        play(Sound::MenuBack);
        ConfigIni_Save();
        m.pageOpen = false;
        return;
    }
    SettingRow_Steer(item, lineOf(m.row), tapped);
    PageList_Move(m.row, count, tapped);
}

// ---- the list of pages

void leave() {
    play(Sound::MenuBack);
    Window_SavePlacement();
    ConfigIni_Save();
    s_menu.whenLeft();
}

void openPage(const OwnPage* own) {
    Menu& m = s_menu;
    if (own && own->atTitleOnly && !isAtTitle()) return play(Sound::MenuRefuse);
    play(Sound::MenuChoose);
    m.pageOpen = true;
    m.row = 0;
    m.own = own;
    if (own) own->open();
}

void runList(u32 tapped) {
    constexpr i32 Top = 51, Step = 10, VersionLine = 193;
    Menu& m = s_menu;
    Menu_DrawCentredLines("OPTIONS", entry());
    for (i32 i = 0; i < i32(m.pages.size()); ++i) {
        const i32 y = Top + Step * i;
        Font_DrawString(m.pages[std::size_t(i)].name, PageRow::Middle, y, Font::Small,
                        (i == m.page ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignCentre));
        if (i == m.page) PageList_DrawBar(y, Step);
    }
    const OwnPage* const own = ownPage(m.pages[std::size_t(m.page)].name);
    if (own && own->atTitleOnly && !isAtTitle())
        Menu_DrawHintLines("Return to the main menu", "to manage custom tracks.", entry());
    else
        Font_DrawString("Zantro v1.21.2", PageRow::Middle, VersionLine, Font::Small, TextColour::Grey | TextColour::AlignCentre);
    if (tapped & PadBit::MenuConfirm) return openPage(own);
    if (tapped & PadBit::MenuBack) return leave();
    PageList_Move(m.page, i32(m.pages.size()), tapped);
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
    if (!isAtTitle())  // a bright race behind it needs more shade
        Prim_AddTranslucentRect({19, 6, 474, 202}, BoxColour::Black, PrimBlend::Half, entry(), Game().drawBuffer->primitives);
}
}  // namespace

void OptionsMenu_OpenTop(void (*whenLeft)()) {
    s_menu = {};
    s_menu.whenLeft = whenLeft;
    s_menu.pages = OptionsMenu_BuildLayout();
    s_menu.pages.push_back({"Mods", {}});
    MainMenu_OpenScreen(frame, "options");
}
