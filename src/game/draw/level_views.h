// Draws the level in all views of a frame: visibility, geometry, sky.
#pragma once

struct CameraView;
struct GameState;
struct LevelHeader;

// views: one for each player. The level must have a mesh and lists of visible parts, which `Level_RenderViewsIfValid` checks
void Level_RenderViews(GameState& game, const LevelHeader& level, CameraView* views);
void Level_RenderViewsIfValid(GameState& game, const LevelHeader* level, CameraView* views);
