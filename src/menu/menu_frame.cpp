// What the menus do in every frame of the game.
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "game/engine/game_globals.h"
#include "menu/cheat_codes.h"
#include "menu/game_menu.h"
#include "menu/pages/title_flow.h"
#include "menu/screens/garage.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/movie_screen.h"

using namespace ids;

void Menus_RunFrame(GameState& game) {
    const bool open = Globals().activeMenu || Globals().pendingMenu;
    if (open || (game.gameMode & GameMode::RaceOver)) GameMenu_ReadPads();
    if (open && game.levelId == Level::MainMenu && ButtonSequence_Check() && MainMenu_IsResting()) MainMenu_Open();  // it may have a new row
    if (open && Globals().loadStep == LoadStep::None) GameMenu_RunActive();
}

void Menus_RunLevel(GameState& game) {
    const GameGlobals& g = Globals();
    if (game.levelId == Level::MainMenu || game.levelId == Level::Logo) Title_Frame(game);
    if (game.levelId == Level::Garage) Garage_Frame();
    if (game.levelId == Level::Scrapbook && g.loadStep == LoadStep::None && !g.activeMenu) MovieScreen_Open();
}

bool Menu_IsOpen() {
    const GameMenu* const menu = Globals().activeMenu;
    return menu && !GameMenu_IsClosed(menu);
}

bool PauseMenu_IsShown() {
    const GameMenu* const menu = Globals().activeMenu;
    return menu && menu->titleText == Text::PausedTitle;
}

bool Menu_FillsScreen() {
    const GameMenu* const menu = Globals().activeMenu;
    return menu && (menu->flags & MenuFlag::CallbackOnly);
}
