// The depths at which a level's ground gets less detail.
#pragma once
#include "core/types.h"

struct CameraView;
struct GameState;
struct LevelHeader;

void GroundDetail_Choose(const GameState& game, const LevelHeader& level, const CameraView& firstView);  // call before `Level_WalkVisibility`
// with one or two views, most parts of the level that lie wholly beyond this depth go into the far render list, whose blocks have less detail
i32 GroundDetail_FarDepth(int views);
