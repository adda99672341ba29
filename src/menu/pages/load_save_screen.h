// The screen for saved adventures.
#pragma once
#include "game/asks/menus.h"

void LoadSaveScreen_Open();  // call `LoadSave_SetMode` first
void LoadSaveScreen_Play();  // starts the adventure in LoadSaveState::currentRow without showing the screen
