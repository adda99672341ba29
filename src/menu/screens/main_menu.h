// The way from the title to a race: modes, players and difficulty as menus, then the full screens one after the other.
#pragma once
#include "core/types.h"
#include "menu/menu.h"

void MainMenu_Open();                                         // at the page in GameGlobals::mainMenuScreen; after an adventure at the first page
void MainMenu_SetMode(u32 mode);                              // bits of GameMode, in place of those that were chosen last
bool MainMenu_IsResting();                                    // true: only the first page is open, so the demo may start
void MainMenu_OpenScreen(MenuEvent frame, const char* name);  // a full screen that draws and steers itself; name: for pad scripts
void MainMenu_AfterCharacters(bool forward);                  // call when the character select has left the screen
void MainMenu_StartRace(i32 level);
