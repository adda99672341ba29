// The race that a developer's switches ask for: modes, seats, limits and laps, as the menus would have set them.
#pragma once
#include "core/types.h"

struct GameState;

i32 DevRace_Setup(GameState& game);             // the level to load, -1 none
void DevRace_Frame(GameState& game);            // handles switches that act in races and hubs; call once a frame
void DevRace_BeginWithRacers(GameState& game);  // the main menu will begin with the character select
