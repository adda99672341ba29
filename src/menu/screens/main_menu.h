// The main menu, and the way to a race.
#pragma once
#include "core/types.h"
#include "menu/menu.h"

void MainMenu_Open();             // opens the page that GameGlobals::mainMenuScreen names; after an adventure always the first page
void MainMenu_SetMode(u32 mode);  // mode: bits of GameMode, which replace those of the last choice
bool MainMenu_IsResting();        // true: no menu below the first one and no full screen is open
// `name`: for pad scripts; must be a literal, since only the pointer is kept
void MainMenu_OpenScreen(MenuEvent frame, const char* name);
void MainMenu_AfterCharacters(bool forward);  // `forward`: false if the player has gone back
void MainMenu_StartRace(i32 level);
