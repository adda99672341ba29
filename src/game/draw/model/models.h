// Draws what Instances_DrawPass prepared, into the ordering tables of the views. The effect passes run between the two: they decide which
// view sees an instance (ViewFlag::Visible).
#pragma once

struct CameraView;
struct GameState;
struct LevelHeader;
struct PrimArena;

void Models_DrawInstanceList(GameState& game);

// What stands on the horizon of a level without a sky: a model around the camera, behind everything. In its order a later triangle lies behind.
void Model_DrawBackground(const LevelHeader& level, CameraView& view, PrimArena& arena);
