// Sets up the race that a developer's switches (VEK_DEV_RACE and others) ask for, as the menus would have done.
#pragma once
#include "core/types.h"

struct GameState;

i32 DevRace_Setup(GameState& game);             // returns the level to load; -1: the switches ask for no race that can be set up
void DevRace_Frame(GameState& game);            // carries out VEK_DEV_CUSTOM_NEXT and VEK_DEV_HUB_PICKER; call once a frame
void DevRace_BeginWithRacers(GameState& game);  // the main menu will begin with the character select
