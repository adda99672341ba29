// The screen in which adventures and ghosts are saved and loaded.
#pragma once
#include "game/asks/menus.h"

void LoadSaveScreen_Open();  // for the purpose in LoadSave_State
void LoadSaveScreen_Play();  // starts the current profile without the screen
