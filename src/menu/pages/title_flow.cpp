/*
 * Drives the title screen: `Title_Frame` waits for loading and the intro, then opens the main menu
 * or a prompt that is due, and starts a demo race when nobody plays. Its early returns keep later
 * stages from running before earlier ones are done. Prompts receive `MainMenu_Open` as the
 * function to call at their end, which leads the player back to the menu. Demo races and
 * developers' races both start through `requestRace`.
 */
#include "menu/pages/title_flow.h"

#include "ap/link/room_link.h"
#include "core/dev_race.h"
#include "core/dev_switches.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "core/table.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/controller.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/engine/transition.h"
#include "game/world/scene/scene.h"
#include "menu/dev_races.h"
#include "menu/pages/mods_page.h"
#include "menu/pages/options_menu.h"
#include "menu/pages/room_link_prompt.h"
#include "menu/pages/setup_wizard.h"
#include "menu/pages/track_download_prompt.h"
#include "menu/pages/update_screen.h"
#include "menu/screens/main_menu.h"
#include "menu/title_scene.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace ids;

namespace {
constexpr i32 Seats = 8;

// The menu flag is put on the list of pending changes instead of being cleared here, while the
// menu scene is still up.
void requestRace(GameGlobals& g, GameState& game, i32 level) {
    game.chosenLevel = i16(level);
    g.pendingModeClear |= GameMode::MenuScene;
    ApLevel_RequestLoad(level);
}

// Any one of four signs is enough. A title without instances counts as over, so that a missing
// show can't hold up the menu.
bool titleIsOver(const GameGlobals& g) {
    const bool hasShow = std::any_of(std::begin(g.titleInstances), std::end(g.titleInstances), [](const Ptr<Instance>& i) { return bool(i); });
    return g.titleReady || !hasShow || g.mainMenuScreen || (g.controllers && g.controllers->all.pressed);
}

// Tests held buttons, unlike `titleIsOver`, so a button that stays down keeps the demo away.
bool anybodyPresses(const GameGlobals& g) { return g.controllers && g.controllers->all.held; }

// The countdown is refilled while somebody presses a button or the menu isn't resting. The demo
// starts on the step from 1 to 0; at 0 nothing more happens until a refill, so it isn't requested
// twice.
void waitForDemo(GameState& game) {
    constexpr i32 Wait = 900;
    if (anybodyPresses(Globals()) || !MainMenu_IsResting())
        game.idleCountdown = frames(Wait);
    else if (game.idleCountdown > 0 && --game.idleCountdown == 0)
        Title_StartDemo(game);
}

// For developers' switches. True: a page was opened.
bool openDeveloperPages() {
    if (!MainMenu_IsResting()) return false;
    const bool wantsOptions = Dev_OptionsSwitch(), wantsMods = Dev_ModsSwitch() > 0;
    if (!wantsOptions && !wantsMods) return false;
    OptionsMenu_OpenTop(MainMenu_Open);
    // Opened second, so that the mods page lies over the options.
    if (wantsMods) ModsPage_Open();
    return true;
}
}  // namespace

void Title_StartDemo(GameState& game) {
    constexpr i32 DemoFrames = 1800;
    static constexpr auto Tracks = Table_Of<i32>({3, 6, 4, 14, 9, 2, 8, 0});
    static i32 demos;
    GameGlobals& g = Globals();
    game.demoMode = 1;
    game.demoFramesLeft = frames(DemoFrames);
    game.playerCount2 = 1;
    game.lapCount = 3;
    MainMenu_SetMode(GameMode::Arcade);
    // Each demo shifts the racers by one seat: with `demos` at 3 the seats get 3, 4, 5, 6, 7, 0,
    // 1, 2, and the track is entry 3 of the table, level 14.
    for (i32 seat = 0; seat < Seats; ++seat) g.characterIds[seat] = i16((demos + seat) % Seats);
    const i32 chosen = Dev_DemoLevel();
    requestRace(g, game, chosen >= 0 ? chosen : Tracks[demos % i32(std::size(Tracks))]);
    ++demos;
}

void Title_Frame(GameState& game) {
    GameGlobals& g = Globals();
    // While a level is loading, a second request or a new menu would interfere.
    if (g.loadStep != LoadStep::None) return;
    if (BoxIntro_IsRunning()) return;
    if (game.levelId == Level::Logo) {
        if (!Scene_State().scripted) Transition_Reset();  // without the intro there is no picture to fade out
        return ApLevel_RequestLoad(Level::MainMenu);
    }
    static bool raced;
    if ((DevEnv_Race() >= 0 || DevEnv_RaceSettings().profile >= 0) && !raced) {
        // Returns before `raced` is set, so the next frame tries again.
        if (!g.saveChecked) return;  // the saved games are still being read
        raced = true;
        // A negative level means that no race was set up; the title then goes on as usual.
        if (const i32 level = DevRace_Setup(game); level >= 0) return requestRace(g, game, level);
    }
    static bool showedRacers;
    // `exchange` stands last, so the flag is used up only when the racers are really shown.
    if (DevEnv_CharacterSelect() && g.saveChecked && !std::exchange(showedRacers, true)) DevRace_BeginWithRacers(game);
    if (!g.activeMenu && titleIsOver(g)) {
        if (SetupWizard_ShouldStart())
            SetupWizard_Open(MainMenu_Open);
        else
            MainMenu_Open();
    } else if (g.activeMenu && RoomLinkPrompt_IsDue()) {
        // At most one prompt opens in a frame, in this order: room link, update, developers'
        // pages, track download. The others get their turn in later frames.
        RoomLinkPrompt_Open(MainMenu_Open);
    } else if (g.activeMenu && UpdateScreen_IsDue()) {
        UpdateScreen_Open(MainMenu_Open);
    } else if (g.activeMenu && !openDeveloperPages() && TrackDownload_IsPromptDue()) {
        TrackDownload_Prompt(MainMenu_Open);
    }
    TitleScene_HideCovered();
    waitForDemo(game);
}

// A missing password comes before news of an update, because the room can't be joined without it.
const char* Title_Notice() {
    if (Game().levelId != Level::MainMenu || !MainMenu_IsResting()) return nullptr;
    return RoomLink_State().needsPassword ? "Password needed: OPTIONS > Connection" : UpdateNotice_Text();
}
