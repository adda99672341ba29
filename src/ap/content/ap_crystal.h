// The game's own crystal as the model of multiworld progress items.
#pragma once

struct GameState;

// Puts the crystal into the game's table of models. The crystal is read from the disc once, at the first call during which no level is loading.
void ApCrystal_HarvestRetailModel(GameState* game);
