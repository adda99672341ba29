// Moments of the game at which the multiworld has something to do.
#pragma once

struct GameState;

// Answered in ap/runtime/features.cpp
void Multiworld_OnLevelLoaded(GameState& game);  // before the level has objects; memory taken here lasts until the next load
void Multiworld_OnRaceStart(GameState& game);    // also after a restart, and in hubs and menus
void Multiworld_OnRaceLeft(GameState& game);     // called when a race, a hub or a menu ends, also by a restart; not when the player drives on to another hub
void Multiworld_OnStateRestored(GameState& game);
void Multiworld_Draw(GameState& game);  // draws texts and numbers of the multiworld over the race display
