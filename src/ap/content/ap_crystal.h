// The model of the original game's crystal, read from the disc.
#pragma once

struct GameState;

// Puts the model into `GameState::modelTable`. The first call while no level is loading reads the model from the disc.
void ApCrystal_HarvestRetailModel(GameState* game);
