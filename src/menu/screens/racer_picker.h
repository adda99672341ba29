// The player changes his racer on a hub of a seed.
#pragma once

struct GameState;

bool RacerPicker_MayOpen(const GameState& game);
void RacerPicker_Open(void (*whenBack)() = nullptr);  // without it the player drives on
void RacerPicker_WatchKey(const GameState& game);     // its shortcut, once a frame
