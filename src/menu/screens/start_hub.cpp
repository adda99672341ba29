/*
 * Starts a new adventure in a hub, with the name entry opened over it. StartHub_Begin picks the
 * hub and racer and requests the race; StartHub_Frame then waits until the hub is up, holds the
 * driver and opens a menu whose callback, enterName, runs the typing. The stage in the shared menu
 * block links them: it goes from None to Waiting to Typing and back, so StartHub_Frame does
 * nothing unless StartHub_Begin has succeeded.
 */
#include "menu/screens/start_hub.h"

#include "ap/content/hub_travel.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/characters.h"
#include "ap/runtime/received_items.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/world/kart/kart_states.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/screens/garage.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/name_entry.h"

using namespace ids;

namespace {
using Stage = StartHubState::Stage;
StartHubState& state() { return Menu_Block().screens.startHub; }

i32 usableHub() {  // level of the first hub for which the player has enough keys; -1: none
    // The order of the rows decides, not the number of keys: the first hub that can be paid for
    // wins.
    for (const int hub : HubTravelRowOrder)
        if (ApItems_CountKeys() >= Hubs[std::size_t(hub)].keysForTravel) return Hubs[std::size_t(hub)].level;
    return -1;
}

void hold(bool isHeld) {
    Game().drivers[0]->steps[DriverSlot::EnterState] = isHeld ? Fn<DriverStep>(callback<Driver_EnterHeldState>) : callback<Driver_EnterDrivingState>;
}

void enterName(GameMenu* menu) {
    const i16 result = NameEntry_Run(Text::NameSave);
    if (result == NameBeingTyped) return;
    // Only the stage is reset, since `level` is still read below to store the adventure.
    state().stage = Stage::None;
    GameMenu_Close(menu);
    hold(false);
    if (result == NameCommitted) return Garage_StoreNewAdventure(state().level);
    ApLog_WriteLine("[AP HUB NAME] name entry cancelled: back to the title\n");
    Globals().mainMenuScreen = MenuPage::Main;
    ApLevel_RequestLoad(Level::MainMenu);
}
}  // namespace

bool StartHub_Begin() {
    // Cleared first, so that a false return leaves no earlier wait for StartHub_Frame to act on.
    state() = {};
    if (!ContentPlan_IsBound() || !ContentPlan_Get().racers.present) return false;
    const i32 level = usableHub();
    if (level < 0) {
        ApLog_WriteLine("[AP HUB NAME] new adventure: no usable hub, the garage loads\n");
        return false;
    }
    const i32 racer = ApCharacter_ChooseStart();
    state() = {Stage::Waiting, level, racer};
    Globals().characterIds[0] = i16(racer);
    ApLog_Print("[AP HUB NAME] new adventure: hub level %d path %d behind name entry (racer %d)\n", level, 0, racer);
    MainMenu_StartRace(level);
    return true;
}

void StartHub_Frame() {
    const GameState& game = Game();
    if (state().stage != Stage::Waiting || !HubTravel_Frame(game).ready) return;
    if (game.levelId != state().level) {
        // Ends the wait, so the garage is requested once and not again in the next frame.
        state().stage = Stage::None;
        ApLog_Print("[AP HUB NAME] hub level %d not usable (level %d, racer %d): the garage loads\n", state().level, game.levelId, state().racer);
        return ApLevel_RequestLoad(Level::Garage);
    }
    ApLog_Print("[AP HUB NAME] hub level %d up, name entry open (racer %d)\n", state().level, state().racer);
    state().stage = Stage::Typing;
    hold(true);
    NameEntry_Begin();
    MainMenu_OpenScreen(callback<enterName>, "name");
}
