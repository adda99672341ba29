// Sets up the race that a developer's switches ask for.
#pragma once
#include "core/types.h"

struct GameState;

i32 DevRace_Setup(GameState& game);             // returns the level to load; -1: none
void DevRace_Frame(GameState& game);            // carries out VEK_DEV_CUSTOM_NEXT and VEK_DEV_HUB_PICKER; call once a frame
void DevRace_BeginWithRacers(GameState& game);  // the main menu will begin with the character select
