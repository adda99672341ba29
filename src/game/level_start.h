// Starts and restarts races and other levels, and ends what belongs to them.
#pragma once

struct GameState;
struct LevelHeader;

void Race_OnStart(GameState& game);
// Call before the memory of the race, hub or menu is freed.
void Race_Leave(GameState& game);
void Race_Restart(GameState& game);  // leaves the running race or level; call `Race_OnStart` afterwards to begin again
// call at the start of a level, and for each hub that the player enters
void Race_SetUpLevel(GameState& game, LevelHeader& level);
