// The start of a race, and of every other level: drivers, views, cameras and the level's objects.
#pragma once

struct GameState;
struct LevelHeader;

void Race_OnStart(GameState& game);
// The one end of all that a race, a hub or a menu has begun. Whoever gives its memory away calls it first: the loader, a restart, the program's end.
void Race_Leave(GameState& game);
void Race_Restart(GameState& game);                         // the level stays, and what it has taken since its load goes; a start follows
void Race_SetUpLevel(GameState& game, LevelHeader& level);  // its objects, lists, colours and weather
