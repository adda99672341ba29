/*
 * Derives one screen name from the loading state, the open menu, the mode bits and the level; the
 * first matching test wins, so their order decides when several hold.
 */
#include "game/world/dev/dev_screen.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "game/asks/menus.h"
#include "game/engine/game_globals.h"

using namespace ids;

static const char* s_page = "page";

void DevScreen_NamePage(const char* name) { s_page = name; }

const char* DevScreen_Name() {
    const GameGlobals& g = Globals();
    const GameState& game = Game();
    const u32 mode = game.gameMode;
    if (g.loadStep != LoadStep::None || g.loadingStage != LoadingStage::Running) return "load";
    if (mode & GameMode::AnyPause) return "pause";
    if (g.activeMenu) return Menu_FillsScreen() ? s_page : "menu";
    if (mode & GameMode::Cutscene) return "scene";
    if (mode & GameMode::Hub) return game.gameMode2 & GameMode2::FreezePodium ? "scene" : "hub";
    if (game.levelId == Level::Garage) return "garage";
    if (mode & GameMode::MenuScene) return "title";
    if (mode & GameMode::RaceOver) return "results";
    // A countdown above zero still counts as the start when the intro bit is already gone.
    return (mode & GameMode::StartIntro) || game.startCountdown > 0 ? "start" : "race";
}
