/*
 * Leads a new adventure from the garage to its first level: racer, name, stored profile, start.
 * Garage_Frame waits until loading is over and no menu is open, then begins with the racer.
 * Garage_AfterCharacters links the steps, forward to the name or back to the main menu.
 * ApCharacter_ChooseStart is asked again at each of these points; a negative result means that the
 * player picks the racer.
 */
#include "menu/screens/garage.h"

#include "ap/runtime/characters.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/checks.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/transition.h"
#include "menu/game_menu.h"
#include "menu/pages/load_save.h"
#include "menu/screens/char_select.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/name_entry.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
// The profile names the hub as its level even if the intro is loaded first.
void beginAdventure() {
    Garage_StoreNewAdventure(Level::DriftwoodShore);
    MainMenu_StartRace(g_settings.skipCutscenes ? Level::DriftwoodShore : Level::Intro30);
}

// Opens the choice of the racer, or directly the entry of the name if the seed decides the racer.
void chooseRacer() {
    if (ApCharacter_ChooseStart() < 0) return CharSelect_Enter();
    ApCharSwap_SeatStart();
    ApLog_WriteLine("[AP CHARSWAP] adventure-start garage select skipped; the seed owns the racer\n");
    Garage_AfterCharacters(true);
}

// Any other result keeps the entry open for the next frame. Cancelling goes back one step: to the
// choice of racer if the player made it, otherwise straight to the main menu.
void enterName(GameMenu*) {
    const i16 result = NameEntry_Run(Text::NameSave);
    if (result == NameCommitted) beginAdventure();
    if (result == NameCancelled) ApCharacter_ChooseStart() < 0 ? CharSelect_Enter() : Garage_AfterCharacters(false);
}
}  // namespace

// Clears the whole profile before filling it, so the typed name and characterIds[0] must be final
// before this call.
void Garage_StoreNewAdventure(i32 hub) {
    AdventureProfile& profile = Progress_Adventure();
    profile = {};
    ApCheck_ForgetOwnRewards();
    std::copy(std::begin(Game().profileName), std::end(Game().profileName), profile.name);
    profile.character = Globals().characterIds[0];
    profile.hubLevel = i16(hub);
    SlotsSave_PlayedProfile() = LoadSave_State().currentRow;  // set even if storing fails, so that later saves don't replace the adventure played before
    SlotsSave_StoreProfile(u32(LoadSave_State().currentRow));
}

void Garage_Frame() {
    const GameGlobals& g = Globals();
    if (g.loadStep != LoadStep::None) return;
    Game().cameras[0].flags |= CameraFlag::Frozen;
    // despite its name, `Transition_IsCovering` means that the garage is visible
    if (!g.activeMenu && !g.pendingMenu && Transition_IsCovering()) chooseRacer();
}

void Garage_AfterCharacters(bool forward) {
    if (forward) {
        // Only a racer picked by the player is passed on; one decided by the seed is not.
        if (ApCharacter_ChooseStart() < 0) ApCharacter_GaragePick(Globals().characterIds[0]);
        NameEntry_Begin();
        return MainMenu_OpenScreen(callback<enterName>, "name");
    }
    Globals().mainMenuScreen = MenuPage::Main;
    ApLevel_RequestLoad(Level::MainMenu);
}
