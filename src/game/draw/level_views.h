// Draws the level in all views of a frame.
#pragma once

struct CameraView;
struct GameState;
struct LevelHeader;

void Level_RenderViews(GameState& game, const LevelHeader& level, CameraView* views);
void Level_RenderViewsIfValid(GameState& game, const LevelHeader* level, CameraView* views);  // does nothing while no level is loaded
