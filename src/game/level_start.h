// Starts and restarts races and other levels, and ends what belongs to them.
#pragma once

struct GameState;
struct LevelHeader;

void Race_OnStart(GameState& game);
// Ends what belongs to a race, a hub or a menu. Call it before their memory is freed.
void Race_Leave(GameState& game);
void Race_Restart(GameState& game);  // keeps the level, but frees everything allocated since its load; call Race_OnStart afterwards
// creates the level's objects and its lists of what is visible, and sets background colour and weather; also for each hub that the player enters
void Race_SetUpLevel(GameState& game, LevelHeader& level);
