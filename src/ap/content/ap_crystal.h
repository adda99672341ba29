// The game's own crystal as the picture of multiworld progress items.
#pragma once

struct GameState;

void ApCrystal_HarvestRetailModel(GameState* game);  // call every frame; looks for the model only once
