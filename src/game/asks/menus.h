// Functions of the menus that the game calls.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>

struct GameMenu;
struct GameState;

// Answered in menu/menu_frame.cpp
void Menus_RunFrame(GameState& game);  // handles input for the open menu and draws the menu; called while a frame is drawn
void Menus_RunLevel(GameState& game);  // called in each step of the game: runs the title, the garage and the scrapbook, and opens menus that are due

// Answered in menu/game_menu.cpp
void GameMenu_ReadPads();  // updates the buttons in GameGlobals that menus read: `tapped`, `held`, `playerTapped` and `playerHeld`
void GameMenu_ClearInput();
void GameMenu_Close(GameMenu* menu);

// Answered in menu/title_scene.cpp
void TitleScene_Birth(GameState& game);  // creates the title's objects; on other levels only clears the state of the last title

// Answered in menu/pause_menu.cpp
bool PauseMenu_Open();  // false: no pause can begin now

// Answered in menu/menu_frame.cpp
bool PauseMenu_IsShown();  // false while another menu, such as the options, has replaced the pause menu
bool Menu_IsOpen();        // false as soon as `GameMenu_Close` was called
bool Menu_FillsScreen();

// Answered in menu/text/ui_text.cpp
// puts the first player's own keys or buttons in place of signs like * in prompts such as "*: SELECT"
std::string UiText_MapPadGlyphs(std::string_view prompt);
std::string UiText_MapGlyphsOf(i32 device, std::string_view prompt);

// A long text is shown on several lines, centred on x: in the big font if three lines are enough, else in the small one.
i32 Text_WrapOverflow(const char* text, i32 width);  // by how much the wrapped text is higher than one line in the big font
// baseline: y of a single line; returns how far the text begins above `baseline`
i32 UiText_DrawWrappedAbove(const char* text, i32 x, i32 baseline, i32 width);

// Answered in menu/race_menu.cpp
void RaceMenu_Open();  // the menu after a race: race again, or leave. Outside of the adventure, the player first names a new entry in the best times

// Answered in menu/screens/hub_race_menu.cpp
void HubRaceMenu_Open(i32 destination);  // asks which race of a warp pad to drive; the answer goes to `WarpPad_OnRaceChosen`

// Begun: `GameGlobals::saveStored` shows later whether saving has succeeded
namespace SaveResult {
inline constexpr i32 None = 0, Begun = 1, Refused = 2;
}

// Answered in menu/pages/load_save_screen.cpp
void LoadSaveScreen_OpenToSave();  // the page that saves the running adventure; in hubs with a shop a menu comes first

// Answered in menu/pages/load_save.cpp
i32 LoadSave_Result();  // SaveResult of the page that `LoadSaveScreen_OpenToSave` has opened
