// Draws models of objects, and the background of some levels.
#pragma once

struct CameraView;
struct GameState;
struct LevelHeader;
struct PrimArena;

void Models_DrawInstanceList(GameState& game);

// The background of a level without a sky: a model around the camera.
void Model_DrawBackground(const LevelHeader& level, CameraView& view, PrimArena& arena);
