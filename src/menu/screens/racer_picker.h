// The menu for changing the racer in a hub.
#pragma once

struct GameState;

bool RacerPicker_MayOpen(const GameState& game);
void RacerPicker_Open(void (*whenBack)() = nullptr);  // whenBack: called when the player goes back; null: the player drives on
void RacerPicker_WatchKey(const GameState& game);     // call once a frame in a hub
