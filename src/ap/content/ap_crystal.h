// The original game's crystal, read from the disc. As a prize it can stand for boosts, weapons, racers, letters and similar items.
#pragma once

struct GameState;

// Puts the crystal into the game's table of models. The crystal is read from the disc once, at the first call during which no level is loading.
void ApCrystal_HarvestRetailModel(GameState* game);
