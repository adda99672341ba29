// The screen in which adventures are saved, loaded, copied and deleted.
#pragma once
#include "game/asks/menus.h"

void LoadSaveScreen_Open();  // for the purpose in LoadSave_State
void LoadSaveScreen_Play();  // starts the current profile without the screen
