/*
 * Lays out the options menu: a fixed list of pages, to which the settings of the configuration
 * table are then dealt out. The order of the list is the order of the menu.
 */
#include "menu/pages/options_pages.h"

#include "menu/pages/authoring_page.h"
#include "menu/pages/backups_page.h"
#include "menu/pages/cheats_page.h"
#include "menu/pages/connection_page.h"
#include "menu/pages/controls_menu.h"
#include "menu/pages/mods_page.h"
#include "menu/pages/sound_page.h"

#include <algorithm>

std::vector<OptionsPage> OptionsMenu_BuildLayout() {
    std::vector<OptionsPage> pages = {
        {"Video", OptionPage::Video},
        {"Gameplay", OptionPage::Gameplay},
        {"Extras", OptionPage::Extras},
        {"Kart Effects", OptionPage::KartEffects},
        {"Sound", {}, SoundPage_Open},
        {"Cheats", {}, CheatsPage_Open},
        {"Controls", {}, ControlsMenu_Open},
        {"Connection", OptionPage::Connection, ConnectionPage_Open},
        {"Archipelago", OptionPage::Multiworld},
        {"DeathLink and Traps", OptionPage::Deaths},
        {"Backups", {}, BackupsPage_Open},
        {"Authoring", OptionPage::Authoring, AuthoringPage_Open},
        {"Mods", {}, ModsPage_Open, true},
    };
    for (OptionsPage& page : pages) {
        for (const ConfigEntry& entry : Config_Table())
            if (page.settings != OptionPage::None && entry.page == page.settings) page.items.push_back(&entry);
        // Stable, so settings with the same place keep their order from the table.
        std::ranges::stable_sort(page.items, {}, &ConfigEntry::place);
    }
    return pages;
}
