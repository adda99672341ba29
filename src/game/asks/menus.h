// What the game asks of the menus above it.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>

struct GameMenu;
struct GameState;

// Answered in menu/menu_frame.cpp
void Menus_RunFrame(GameState& game);  // the menu that is open, while a frame is drawn
void Menus_RunLevel(GameState& game);  // title, garage and scrapbook do by themselves: after each step of the game

// Answered in menu/game_menu.cpp
void GameMenu_ReadPads();  // GameGlobals::tapped and held
void GameMenu_ClearInput();
void GameMenu_Close(GameMenu* menu);

// Answered in menu/title_scene.cpp
void TitleScene_Birth(GameState& game);  // nothing on other levels

// Answered in menu/pause_menu.cpp
bool PauseMenu_Open();  // false when it can't be shown: the race goes on

// Answered in menu/menu_frame.cpp
bool PauseMenu_IsShown();  // it, not a question over it
bool Menu_IsOpen();        // any menu that is not about to close
bool Menu_FillsScreen();   // the open one is a page of its own

// Answered in menu/text/ui_text.cpp
std::string UiText_MapPadGlyphs(std::string_view prompt);  // with the names of the first player's buttons or keys
std::string UiText_MapGlyphsOf(i32 device, std::string_view prompt);

// A text on several lines: centred on x, in the big font where it fits, else in the small one.
i32 Text_WrapOverflow(const char* text, i32 width);                             // height beyond one big line
i32 UiText_DrawWrappedAbove(const char* text, i32 x, i32 baseline, i32 width);  // ends where a line at baseline would; how far it rises above that line

// Answered in menu/race_menu.cpp
void RaceMenu_Open();  // after a single race: once more, or away

// Answered in menu/screens/hub_race_menu.cpp
void HubRaceMenu_Open(i32 destination);  // which of a warp pad's races; answers with WarpPad_OnRaceChosen

namespace SaveResult {  // what became of the last wish to save
inline constexpr i32 None = 0, Begun = 1, Refused = 2;
}

// Answered in menu/pages/load_save_screen.cpp
void LoadSaveScreen_OpenToSave();  // the running adventure; over the scene

// Answered in menu/pages/load_save.cpp
i32 LoadSave_Result();  // SaveResult
