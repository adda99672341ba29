/*
 * Builds a page of options from three fixed rows and the entries of Config_Table that belong to
 * OptionPage::Authoring, and saves the settings when the player goes back.
 */
#include "menu/pages/authoring_page.h"

#include "ap/runtime/author_mode.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "menu/page.h"
#include "menu/pages/extra_rows.h"
#include "menu/pages/setting_row.h"
#include "menu/text/option_text.h"

#include <string_view>

using namespace ids;

static PageRow boxAuthorRow() {
    const auto [first, second] = ApAuthor_MenuTexts();
    const auto toggle = [] { ApAuthor_SetMode(!ApAuthor_IsOn()); };
    // Confirm, left and right all flip the mode, so the direction of a step doesn't matter.
    PageRow row = {.label = "Box Author Mode",
                   .value = ApAuthor_IsOn() ? "ON" : "OFF",
                   .hint = std::string(first) + '\n' + second,
                   .choose = toggle,
                   .step = [toggle](i32) { toggle(); },
                   .grey = (Game().gameMode & GameMode::Paused) != 0};
    // While the game is paused the row can't be changed, and this hint takes the place of the two
    // status texts.
    if (row.grey) row.hint = Options_HintFor("box_author_hub");
    return row;
}

static Page authoring() {
    Page page = {.title = "Authoring", .rows = {ReplayHintsRow(), RoomLinksRow(), boxAuthorRow()}, .left = ConfigIni_Save};
    for (const ConfigEntry& item : Config_Table())
        if (item.page == OptionPage::Authoring) page.rows.push_back(SettingRow(item));
    return page;
}

void AuthoringPage_Open() { Page_Open(authoring); }
