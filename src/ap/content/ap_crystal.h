// The game's own crystal as the picture of multiworld progress items.
#pragma once

struct GameState;

void ApCrystal_HarvestRetailModel(GameState* game);  // each frame; looks for the model once
