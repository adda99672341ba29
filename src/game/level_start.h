// The start of a race, and of every other level: drivers, views, cameras and the level's objects.
#pragma once

struct GameState;
struct LevelHeader;

void ApRace_OnRaceStart(GameState& game);
void Race_ForgetLast(GameState& game);                      // nothing may lead to what lived in the memory that is given away now
void Race_SetUpLevel(GameState& game, LevelHeader& level);  // its objects, lists, colours and weather
