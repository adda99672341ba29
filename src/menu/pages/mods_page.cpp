#include "menu/pages/mods_page.h"

#include "ap/runtime/needed_downloads.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/text_input.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/text/game_text.h"
#include "game/world/dev/dev_screen.h"
#include "menu/menu_sound.h"
#include "menu/page.h"
#include "menu/pages/import_page.h"
#include "menu/pages/installed_mods.h"
#include "menu/pages/mods_tabs.h"
#include "menu/pages/page_list.h"
#include "menu/text/menu_text.h"
#include "menu/text/ui_text.h"
#include "tracks/runtime/install_pump.h"
#include "tracks/runtime/track_library.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr const ModsTab* Tabs[] = {&ModsSeedTab, &ModsTracksTab, &ModsRacersTab, &ModsInstalledTab};

const ModsTab* s_tab = &ModsTracksTab;  // the open tab; the page usually opens with the same tab again
// s_message: from a tab or a download; s_shown: text at the foot of the page
std::string s_message, s_shown;
bool s_wasDownloading = false;
i32 s_buttonLine = PageLine::Buttons;  // y where the text about the buttons begins, which may take two lines

std::vector<const ModsTab*> tabsThere() {
    std::vector<const ModsTab*> tabs;
    for (const ModsTab* const tab : Tabs)
        if (!tab->isThere || tab->isThere()) tabs.push_back(tab);
    return tabs;
}

constexpr i32 TitleLine = 20, TabLine = 51;

// Shows the buttons L1 and R1 at both ends of the tab bar, or beside the title if the bar has no space for them.
void drawTurners(i32 free, u32* entry) {
    // BesideTitle: a little higher than the title, since the list shows the cursor's place ("3/20") below
    constexpr i32 Edge = 32, BesideTitle = TitleLine - 8;
    const std::string left = UiText_MapPadGlyphs("L1"), right = UiText_MapPadGlyphs("R1");
    const i32 width = std::max(Font_ShownWidth(left, Font::Small), Font_ShownWidth(right, Font::Small));
    const i32 line = Edge + width <= free ? TabLine : BesideTitle;
    Font_DrawString(left.c_str(), Edge, line, Font::Small, TextColour::White, entry);
    Font_DrawString(right.c_str(), 512 - Edge, line, Font::Small, TextColour::White | TextColour::AlignRight, entry);
}

void drawTabs(const std::vector<const ModsTab*>& tabs) {
    constexpr i32 Gap = 20, WidthForLongNames = 384;
    u32* const entry = Game().drawBuffer->menuOtEntry;
    Font_DrawString("MODS", PageLine::Middle, TitleLine, Font::Big, TextColour::AlignCentre, entry);
    const auto widthWith = [&](auto name) {
        i32 width = -Gap;
        for (const ModsTab* const tab : tabs) width += Font_ShownWidth(tab->*name, Font::Small) + Gap;
        return width;
    };
    const auto name = widthWith(&ModsTab::name) <= WidthForLongNames ? &ModsTab::name : &ModsTab::shortName;
    i32 x = PageLine::Middle - widthWith(name) / 2;
    drawTurners(x - Gap / 2, entry);
    for (const ModsTab* const tab : tabs) {
        const i32 width = Font_ShownWidth(tab->*name, Font::Small);
        Font_DrawString(tab->*name, x, TabLine, Font::Small, tab == s_tab ? TextColour::White : TextColour::Orange, entry);
        if (tab == s_tab) Menu_DrawHighlight({i16(x - Gap / 4), TabLine - 2, i16(width + Gap / 2), 12}, 0, entry);
        x += width + Gap;
    }
}

void changeTab(const std::vector<const ModsTab*>& tabs, i32 by) {
    const i32 count = i32(tabs.size()), now = i32(std::ranges::find(tabs, s_tab) - tabs.begin());
    while (s_tab->back && s_tab->back()) {}  // returns to the tab's first list
    s_tab = tabs[std::size_t((now + count + by) % count)];
    s_message.clear();
    Menu_Play(Sound::MenuMove);
}

std::string findMessage() {
    const ModDownload& download = InstallPump_Download();
    if (std::exchange(s_wasDownloading, download.isRunning) && !download.isRunning) s_message = download.message;
    const bool isOfTracks =
        // the tab "Installed" lists refused files itself
        s_tab != &ModsRacersTab && (s_tab != &ModsInstalledTab || TrackLibrary_Refused().empty());
    const std::string text = s_message.empty() && isOfTracks ? Text_Foreign(TrackLibrary_Status()) : s_message;
    return text.empty() && s_tab->summary ? s_tab->summary() : text;
}

void drawMessage() {
    constexpr i32 OneLine = 178;
    if (!s_shown.empty()) Menu_DrawHint(s_shown, Game().drawBuffer->menuOtEntry, (Mods_HasLongMessage() ? s_buttonLine - HintStep : OneLine) - HintStep);
}

bool isInstalling() { return InstallPump_Download().isRunning || SeedTracks_IsInstalling(); }

// Handles the buttons that work in every tab. True when the player has left the page.
bool steer(const std::vector<const ModsTab*>& tabs, u32& tapped) {
    if (tapped & (PadBit::L1 | PadBit::R1)) changeTab(tabs, tapped & PadBit::L1 ? -1 : 1);
    if (tapped & (PadBit::Up | PadBit::Down | PadBit::Left | PadBit::Right)) s_message.clear();
    if ((tapped & PadBit::Select) && !isInstalling()) {
        Menu_Play(Sound::MenuChoose);
        ImportPage_Open();
    }
    const bool goesBack = tapped & PageKey::Back & ~PageKey::Square, isLeft = goesBack && !(s_tab->back && s_tab->back());
    if (goesBack) Menu_Play(Sound::MenuBack);
    if (goesBack || (tapped & (PadBit::L1 | PadBit::R1 | PadBit::Select))) tapped = 0;
    return isLeft;
}

bool frame(u32 tapped) {
    InstalledMods::pump();
    const std::vector<const ModsTab*> tabs = tabsThere();
    if (std::ranges::find(tabs, s_tab) == tabs.end()) {  // the seed's tab is gone, for example because the room was left
        s_tab = &ModsTracksTab;
        ModsPopup::close();
        TextInput_Stop();
    }
    DevScreen_NamePage(s_tab->screen);
    const bool hasPopup = ModsPopup::frame(tapped);  // first, since a popup gets the buttons before the page
    const bool isLeft = !hasPopup && !TextInput_IsActive() && steer(tabs, tapped);
    drawTabs(tabs);
    s_shown = findMessage();
    s_buttonLine = PageLine::Buttons;
    s_tab->frame(hasPopup ? 0 : tapped);
    // Named after the tab has run, so that pad scripts also see a short download.
    if (InstallPump_Download().isRunning) DevScreen_NamePage("downloading");
    drawMessage();
    return isLeft;
}

void begin() {
    s_message.clear();
    ModsPopup::close();
    for (const ModsTab* const tab : Tabs) tab->open();
    const bool isTrackMissing = SeedTracks_CountReady() < i32(SeedTracks_Rows().size());
    if (isTrackMissing) s_tab = &ModsSeedTab;
}

Page modsPage() { return {.frame = frame}; }
}  // namespace

void Mods_TurnTab(i32 by) { changeTab(tabsThere(), by); }
void Mods_Tell(std::string message) { s_message = std::move(message); }
void Mods_KeepFree(i32 line) { s_buttonLine = line; }
bool Mods_HasLongMessage() { return Menu_HintNeedsTwoLines(s_shown); }
bool Mods_MayRefresh() {
    if (isInstalling()) Mods_Tell("Wait for the install to finish, then refresh.");
    return !isInstalling();
}

void ModsPage_Open() {
    begin();
    Page_Open(modsPage);
}

void ModsPage_ShowInstalled() { s_tab = &ModsInstalledTab; }

void ModsPage_OpenAlone(void (*whenLeft)()) {
    begin();
    Pages_Begin("mods", modsPage, whenLeft);
}
