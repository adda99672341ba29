// Moments of the game at which the multiworld has something to do. The features in ap/runtime/features.cpp run then.
#pragma once

struct GameState;

// Answered in ap/runtime/features.cpp
void Multiworld_OnLevelLoaded(GameState& game);    // once after a load, before the level has any objects; memory taken here lasts until the next load
void Multiworld_OnRaceStart(GameState& game);      // karts and objects are in place; also after every restart, and in hubs and menus
void Multiworld_OnRaceLeft(GameState& game);       // called whenever a race, a hub or a menu ends: by a restart, another level or the end of the program
void Multiworld_OnStateRestored(GameState& game);  // a saved state has replaced the game's memory
void Multiworld_Draw(GameState& game);             // draws texts and numbers of the multiworld over the race display
