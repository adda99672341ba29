// The start of a race, and of every other level: drivers, views, cameras and the level's objects.
#pragma once

struct GameState;

void ApRace_OnRaceStart(GameState& game);
