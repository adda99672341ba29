/*
 * Builds the options menu from the layout of the pages and saves when the player leaves. The top
 * page has one row for each page of the layout; a row calls the page's own opener or, if there is
 * none, opens a list of its settings. Those lists also send a changed difficulty to the room on
 * leaving.
 */
#include "menu/pages/options_menu.h"

#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "core/version.h"
#include "game/engine/game_globals.h"
#include "menu/page.h"
#include "menu/pages/extra_rows.h"
#include "menu/pages/options_pages.h"
#include "menu/pages/setting_row.h"
#include "menu/pages/settings_steps.h"
#include "menu/text/option_text.h"
#include "renderer/window_services.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
// Rows and opened pages hold references to these elements, so the vector must not change while the
// options are open.
std::vector<OptionsPage> s_pages;

void saveSettings() {
    ConfigIni_Save();
    // sends the new difficulty to the room, which stores one difficulty for each slot
    if (std::exchange(g_difficultyChanged, false)) difficulty_set(std::max(g_settings.aiDifficulty, 0));
}

void openSettings(const OptionsPage& settings) {
    // The page is built by a function that refers to `settings`, which is an element of s_pages
    // and so outlives this call.
    Page_Open([&settings] {
        Page page = {.title = settings.name, .left = saveSettings};
        for (const ConfigEntry* const item : settings.items) page.rows.push_back(SettingRow(*item));
        if (settings.settings == OptionPage::Multiworld) page.rows.push_back(RoomLinksRow());
        return page;
    });
}

PageRow rowOf(const OptionsPage& page) {
    PageRow row = {.label = page.name, .hint = "\n" + Version_Title()};
    if (page.open)
        row.choose = page.open;
    else
        row.choose = [&page] { openSettings(page); };
    // Such a page is grey only in a pause. Its hint is set last and so replaces any other.
    row.grey = page.atTitleOnly && (Game().gameMode & GameMode::Paused);
    if (page.settings == OptionPage::Deaths) row.hint = Options_HintFor("deathlink_page");
    if (row.grey) row.hint = "Return to the main menu\nto manage custom tracks.";
    return row;
}

void save() {
    Window_SavePlacement();
    ConfigIni_Save();
}

Page options() {
    Page page = {.title = "OPTIONS", .centred = true, .left = save};
    for (const OptionsPage& settings : s_pages) page.rows.push_back(rowOf(settings));
    return page;
}
}  // namespace

void OptionsMenu_OpenTop(void (*whenLeft)()) {
    // The layout must be ready first, since options() reads it.
    s_pages = OptionsMenu_BuildLayout();
    Pages_Begin("options", options, whenLeft);
}
