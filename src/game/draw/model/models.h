// Draws models: the instances that Instances_DrawPass has prepared, and the background of a level without a sky.
#pragma once

struct CameraView;
struct GameState;
struct LevelHeader;
struct PrimArena;

void Models_DrawInstanceList(GameState& game);

// The background of a level without a sky: a model around the camera, behind the level. Later triangles of the model lie behind earlier ones.
void Model_DrawBackground(const LevelHeader& level, CameraView& view, PrimArena& arena);
