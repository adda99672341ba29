// The screen in which adventures are saved, loaded, copied and deleted.
#pragma once
#include "game/asks/menus.h"

void LoadSaveScreen_Open();  // opens the screen to choose an adventure; call `LoadSave_SetMode` first
void LoadSaveScreen_Play();  // starts the adventure in LoadSaveState::currentRow without showing the screen
