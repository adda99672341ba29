// The original game's crystal, read from the disc: the model for multiworld items without a model of their own, such as boosts, racers and letters.
#pragma once

struct GameState;

// Puts the crystal into the game's table of models. The crystal is read from the disc once, at the first call during which no level is loading.
void ApCrystal_HarvestRetailModel(GameState* game);
