// The game's own crystal as the model of multiworld progress items.
#pragma once

struct GameState;

// Puts the crystal into the game's table of models. The first call that finds no level loading reads the crystal from the disc.
void ApCrystal_HarvestRetailModel(GameState* game);
