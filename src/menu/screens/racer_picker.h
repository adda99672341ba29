// Changes the player's racer on a hub of a seed.
#pragma once

struct GameState;

bool RacerPicker_MayOpen(const GameState& game);
void RacerPicker_Open(void (*whenBack)() = nullptr);  // null: the player drives on afterwards
void RacerPicker_WatchKey(const GameState& game);     // call once a frame; watches the picker's shortcut
