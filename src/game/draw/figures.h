// The racers on foot, who stand on the podium and dance in the credits. Each has a file in the game's archive, and all share one picture.
#pragma once
#include "game/engine/formats/model_format.h"

struct GameState;

// Loads a figure and the figures' picture. Null: the file or its textures can't be used.
ModelRecord* Figure_Load(i32 archiveFile);

// Enters the figures of the coming podium or credits in `GameState::modelTable`. A racer without a figure is shown by a kart. Call once a level's own models are
// there.
void Figures_Bind(GameState& game);
void Figures_RestorePicture(const GameState& game);  // call after a saved state was loaded, since saved states don't contain the picture
