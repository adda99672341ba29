/*
 * Splits a change of level into a request and its execution. ApLevel_RequestLoad notes the level
 * and sets loadStep, while the present level stays current. ApLevel_ApplyModeChange later makes
 * the new level current and moves loadStep on to Begin. Changes of mode wait in pending masks
 * until Game_ApplyPendingModes.
 */
#include "game/engine/loading/level_request.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/level_entry.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/sound/level_sound.h"
#include "game/engine/transition.h"

using namespace ids;

namespace {
constexpr i32 MenuPageFirst = 1, MenuPageLast = 2;  // MenuPage::CharacterSelect and MenuPage::TrackSelect

void leaveCustomRelicRace() {
    GameGlobals& g = Globals();
    g.pendingModeClear |= GameMode::Relic;
    if (g.mainMenuScreen >= MenuPageFirst && g.mainMenuScreen <= MenuPageLast) g.pendingModeSet |= GameMode::Arcade;
}

// A bit in both masks ends up cleared: mode 1 with set 6 and clear 4 gives 3. Emptying the masks
// keeps a change from being applied twice.
void applyMasks(u32& mode, u32& set, u32& clear) {
    mode = (mode | set) & ~clear;
    set = clear = 0;
}
}  // namespace

void ApLevel_RequestLoad(i32 level) {
    GameGlobals& g = Globals();
    if (level == Level::MainMenu && ActiveTrack_ModeKind() == ModeKind::RelicRace) leaveCustomRelicRace();
    Game().stateFlags &= u8(~StateFlag::HudShown);
    Transition_CoverIfOpen();
    g.pendingModeArg = level;
    g.transitionTarget = -1;
    g.loadStep = LoadStep::ChangeRequested;
    RaceEntry_OnLevelRequest(level);
}

void Game_ApplyPendingModes() {
    GameGlobals& g = Globals();
    applyMasks(Game().gameMode, g.pendingModeSet, g.pendingModeClear);
    applyMasks(Game().gameMode2, g.pendingMode2Set, g.pendingMode2Clear);
}

void Level_SetCurrent(i32 level) {
    GameState& game = Game();
    game.previousLevelId = game.levelId;
    game.levelId = level;
    // Drops all render flags except Transition.
    game.renderFlags &= RenderFlag::Transition;
    Transition_CoverIfOpen();
}

void ApLevel_ApplyModeChange(i32 level) {
    LevelSound_OnLeave();
    Game().gameMode &= ~GameMode::AnyPause;
    Globals().activeMenu = Globals().pendingMenu = nullptr;
    // Has to come before Level_SetCurrent, so that levelId and previousLevelId don't take on a
    // level that is replaced by the main menu.
    if (CustomLoad_DropUnfitTrack(level)) level = Level::MainMenu;
    Level_SetCurrent(level);
    Globals().loadStep = LoadStep::Begin;
}
