// The screen in which adventures and ghosts are saved and loaded.
#pragma once

void LoadSaveScreen_Open();        // as LoadSave_State tells
void LoadSaveScreen_OpenToSave();  // the running adventure; over the scene
