// A warp pad with several races asks which one it shall be.
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "game/world/hub/hub_races.h"
#include "game/world/hub/warp_pads.h"
#include "menu/game_menu.h"

#include <vector>

using namespace ids;

static void onRow(GameMenu* menu) {
    if (menu->phase != 0) return;
    GameMenu_Close(menu);
    WarpPad_OnRaceChosen(menu->currentRow);
}

static u16 textOf(HubRace race) { return race == HubRace::Token ? Text::TokenRace : race == HubRace::Relic ? Text::RelicRace : Text::TrophyRace; }

void HubRaceMenu_Open(i32 destination) {
    constexpr u32 Flags = MenuFlag::CentreX | MenuFlag::CentreY | MenuFlag::OverScene;
    std::vector<u16> rows;
    for (const HubRace race : HubRace_Choices(destination).races)
        if (race != HubRace::None) rows.push_back(textOf(race));
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.title = HubRace_Title(destination), .flags = Flags, .onEvent = onRow}, rows));
}
