// The menu of a warp pad with several races.
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "game/asks/seed_races.h"
#include "game/world/hub/warp_pads.h"
#include "menu/game_menu.h"
#include "menu/text/ui_text.h"

#include <algorithm>
#include <vector>

using namespace ids;

namespace {
constexpr i32 MiddleX = 256, MiddleY = 108;

// Whatever is neither token nor relic gets the trophy's text, so a new kind of race needs its own
// case here. `None` doesn't arrive, because racesOf drops it.
u16 textOf(HubRace race) { return race == HubRace::Token ? Text::TokenRace : race == HubRace::Relic ? Text::RelicRace : Text::TrophyRace; }

// The menu's row numbers index this list. It is built once for the rows and again in `onEvent` to
// turn the row into a race, so its order must stay the same while the menu is open.
std::vector<HubRace> racesOf(i32 destination) {  // a seed's pad also lists closed races
    const SeedPad* const pad = SeedPad_Find(destination);
    std::vector<HubRace> races;
    for (const HubRace race : pad ? pad->races : HubRace_Choices(destination).races)
        if (race != HubRace::None) races.push_back(race);
    return races;
}

// Without a seed's pad, the listed races come from these same choices, so none of them is locked.
bool isOpen(i32 destination, HubRace race) {
    const HubChoices choices = HubRace_Choices(destination);
    return std::ranges::count(choices.races, race);
}

void drawName(const GameMenu& menu, const SeedPad& pad) {  // the pad's name, above a menu without a title
    constexpr i32 Above = 30, Width = 480;
    i16 height = 0;
    // The menu is centred on MiddleY, so half its height leads to its top: a height of 60 puts the
    // name at 108 - 30 - 30 = 48.
    GameMenu_MeasureHeight(&menu, height, false);
    UiText_DrawClipped(pad.name, {MiddleX, MiddleY - height / 2 - Above, Width, Font::Big, TextColour::Orange | TextColour::AlignCentre});
}

void onEvent(GameMenu* menu) {
    const i32 destination = WarpPad_AskingDestination();
    // Phase 0 reports the player's decision; in other phases the call only serves to draw the
    // name.
    if (menu->phase != 0) {
        const SeedPad* const pad = SeedPad_Find(destination);
        return pad && menu->titleText < 0 ? drawName(*menu, *pad) : void();
    }
    GameMenu_Close(menu);
    const std::vector<HubRace> races = racesOf(destination);
    // As an unsigned number, -1 is larger than any row count, so the test below turns it into
    // `None`.
    const std::size_t row = std::size_t(menu->currentRow);  // -1, which is no row, if the player goes back
    WarpPad_OnRaceChosen(row < races.size() ? races[row] : HubRace::None);
}
}  // namespace

void HubRaceMenu_Open(i32 destination) {
    constexpr u32 Flags = MenuFlag::CentreX | MenuFlag::CentreY | MenuFlag::OverScene | MenuFlag::PerFrameCallback;
    const std::vector<HubRace> races = racesOf(destination);
    std::vector<u16> rows;
    for (const HubRace race : races) rows.push_back(u16(textOf(race) | (isOpen(destination, race) ? 0 : MenuFlag::RowLocked)));
    GameMenu* const menu =
        GameMenu_Build(MenuDepth::Top, {.title = HubRace_Title(destination), .x = MiddleX, .y = MiddleY, .flags = Flags, .onEvent = callback<onEvent>}, rows);
    // The cursor starts on the first of the current choices, which may be below closed races: if
    // it is the second row, currentRow is 1.
    menu->currentRow = i16(std::ranges::find(races, HubRace_Choices(destination).races[0]) - races.begin());
    GameMenu_Open(menu);
}
