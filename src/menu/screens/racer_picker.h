// The menu that changes the player's racer in a hub, if a seed is loaded.
#pragma once

struct GameState;

bool RacerPicker_MayOpen(const GameState& game);
void RacerPicker_Open(void (*whenBack)() = nullptr);  // whenBack: called when the player goes back; null: the player drives on
void RacerPicker_WatchKey(const GameState& game);     // call once a frame in a hub: opens the picker by its shortcut, and calls whenBack
