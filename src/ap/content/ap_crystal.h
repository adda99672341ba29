// The original game's crystal, read from the disc. As a prize it can stand for boosts, weapons, racers, letters and similar items.
#pragma once

struct GameState;

// Puts the crystal into the game's table of models, which every new level empties. The first call while no level is loading reads the crystal from the disc. If
// that fails, no later call tries it.
void ApCrystal_HarvestRetailModel(GameState* game);
