// The depths at which a level's ground gets less detail. Only ground_detail.cpp sets LevelScratch::lodDistance; the drawers read it.
#pragma once
#include "core/types.h"

struct CameraView;
struct GameState;
struct LevelHeader;

void GroundDetail_Choose(const GameState& game, const LevelHeader& level, const CameraView& firstView);  // call before `Level_WalkVisibility` needs the depths
i32 GroundDetail_FarDepth(int views);  // depth beyond which a part of the level is drawn coarsely
