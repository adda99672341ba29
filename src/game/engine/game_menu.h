// The menu that is open: its input and its picture.
#pragma once

void GameMenu_ReadPads();  // GameGlobals::tapped and held
void GameMenu_RunActive();
