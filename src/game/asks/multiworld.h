// When the game calls upon the multiworld. ap/runtime/features.h has the list of those who then have something to do.
#pragma once

struct GameState;

// Answered in ap/runtime/features.cpp
void Multiworld_OnLevelLoaded(GameState& game);    // once after a load, before anything stands in the level: memory taken here lasts until the next load
void Multiworld_OnRaceStart(GameState& game);      // karts and objects stand; after every restart, too, and in hubs and menus
void Multiworld_OnRaceLeft(GameState& game);       // a race, a hub or a menu: by a restart, another level or the end of the program
void Multiworld_OnStateRestored(GameState& game);  // the game's memory was replaced by that of a saved state
void Multiworld_Draw(GameState& game);             // in front of the race display
