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
bool PauseMenu_Open();  // false: no pause is possible now, and the game goes on

// Answered in menu/menu_frame.cpp
bool PauseMenu_IsShown();  // true: the pause menu itself is open, not a page behind one of its rows
bool Menu_IsOpen();        // true: a menu or one of its pages is open; false as soon as GameMenu_Close was called
bool Menu_FillsScreen();   // true: the open menu is a full page

// Answered in menu/text/ui_text.cpp
// puts the first player's own keys or buttons in place of signs like * in prompts such as "*: SELECT"
std::string UiText_MapPadGlyphs(std::string_view prompt);
std::string UiText_MapGlyphsOf(i32 device, std::string_view prompt);

// A long text is shown on several lines, centred on x: in the big font if three lines are enough, else in the small one.
i32 Text_WrapOverflow(const char* text, i32 width);  // by how much the text is higher than a single line in the big font
// baseline: y at which a single line would begin; returns by how much the text begins above this y
i32 UiText_DrawWrappedAbove(const char* text, i32 x, i32 baseline, i32 width);

// Answered in menu/race_menu.cpp
void RaceMenu_Open();  // the menu after a race: race again, or leave. After a new best time outside of the adventure the player first types a name

// Answered in menu/screens/hub_race_menu.cpp
void HubRaceMenu_Open(i32 destination);  // asks which race of a warp pad to drive; the answer goes to WarpPad_OnRaceChosen

// None: not tried since the page opened; Begun: GameGlobals::saveStored shows later whether saving has succeeded; Refused: saving could not begin
namespace SaveResult {
inline constexpr i32 None = 0, Begun = 1, Refused = 2;
}

// Answered in menu/pages/load_save_screen.cpp
void LoadSaveScreen_OpenToSave();  // the page that saves the running adventure; in hubs with a shop a menu comes first

// Answered in menu/pages/load_save.cpp
i32 LoadSave_Result();  // SaveResult of the page that `LoadSaveScreen_OpenToSave` has opened
