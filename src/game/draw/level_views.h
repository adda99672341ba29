// Draws the level in all views of a frame.
#pragma once

struct CameraView;
struct GameState;
struct LevelHeader;

// The level must have a mesh and visibility, which `Level_RenderViewsIfValid` checks.
void Level_RenderViews(GameState& game, const LevelHeader& level, CameraView* views);
void Level_RenderViewsIfValid(GameState& game, const LevelHeader* level, CameraView* views);
