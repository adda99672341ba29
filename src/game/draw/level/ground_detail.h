// The depths from which a level's ground is drawn with less detail. Only this file sets them; who draws reads LevelScratch::lodDistance.
#pragma once
#include "core/types.h"

struct CameraView;
struct GameState;
struct LevelHeader;

void GroundDetail_Choose(const GameState& game, const LevelHeader& level, const CameraView& firstView);  // each frame, before it is seen what is in sight
i32 GroundDetail_FarDepth(int views);                                                                    // from there on a part of the level is drawn coarsely
