#include "menu/pages/options_menu.h"

#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "menu/page.h"
#include "menu/pages/authoring_page.h"
#include "menu/pages/backups_page.h"
#include "menu/pages/cheats_page.h"
#include "menu/pages/connection_page.h"
#include "menu/pages/controls_menu.h"
#include "menu/pages/extra_rows.h"
#include "menu/pages/mods_page.h"
#include "menu/pages/options_pages.h"
#include "menu/pages/setting_row.h"
#include "menu/pages/settings_steps.h"
#include "menu/pages/sound_page.h"
#include "renderer/window_services.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
struct OwnPage {
    std::string_view name;
    void (*open)();
    bool atTitleOnly = false;
};
constexpr OwnPage OwnPages[] = {{"Sound", SoundPage_Open},       {"Connection", ConnectionPage_Open}, {"Cheats", CheatsPage_Open},
                                {"Controls", ControlsMenu_Open}, {"Backups", BackupsPage_Open},       {"Authoring", AuthoringPage_Open},
                                {"Mods", ModsPage_Open, true}};

std::vector<OptionsPage> s_pages;

void saveSettings() {
    ConfigIni_Save();
    if (std::exchange(g_difficultyChanged, false)) difficulty_set(std::max(g_settings.aiDifficulty, 0));  // follows the slot
}

void openSettings(const OptionsPage& settings) {
    Page_Open([&settings] {
        Page page = {.title = settings.name, .left = saveSettings};
        for (const ConfigEntry* const item : settings.items) page.rows.push_back(SettingRow(*item));
        if (settings.name == std::string_view("Archipelago")) page.rows.push_back(RoomLinksRow());
        return page;
    });
}

PageRow rowOf(const OptionsPage& page) {
    PageRow row = {.label = page.name, .hint = "\nZantro v1.21.2"};
    const auto* const own = std::find_if(std::begin(OwnPages), std::end(OwnPages), [&](const OwnPage& o) { return o.name == page.name; });
    if (own == std::end(OwnPages)) {
        row.choose = [&page] { openSettings(page); };
        return row;
    }
    row.choose = own->open;
    row.grey = own->atTitleOnly && (Game().gameMode & GameMode::Paused);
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
    s_pages = OptionsMenu_BuildLayout();
    s_pages.push_back({"Mods", {}});
    Pages_Begin("options", options, whenLeft);
}
