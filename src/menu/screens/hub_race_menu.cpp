// A warp pad with two races left asks which one it shall be.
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

void HubRaceMenu_Open(i32 destination) {
    constexpr u32 Flags = MenuFlag::CentreX | MenuFlag::CentreY | MenuFlag::OverScene;
    std::vector<u16> rows;
    for (const HubRace race : HubRace_Choices(destination).races) rows.push_back(race == HubRace::Token ? u16(Text::TokenRace) : u16(Text::RelicRace));
    GameMenu_Open(GameMenu_Build(MenuDepth::Top, {.title = i16(Text::LevelTitle0 + destination), .flags = Flags, .onEvent = onRow}, rows));
}
