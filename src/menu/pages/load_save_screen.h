// The screen in which adventures and ghosts are saved and loaded.
#pragma once
#include "game/asks/menus.h"

void LoadSaveScreen_Open();  // as LoadSave_State tells
void LoadSaveScreen_Play();  // the current profile, without the screen
