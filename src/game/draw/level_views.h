// Draws the level in all views of a frame: visibility, geometry, sky.
#pragma once

struct CameraView;
struct GameState;
struct LevelHeader;

void Level_RenderViews(GameState& game, const LevelHeader& level, CameraView* views);  // one view for each player
void Level_RenderViewsIfValid(GameState& game, const LevelHeader* level, CameraView* views);
