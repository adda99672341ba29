// Which parts of the level a view sees.
#pragma once
#include "game/draw/render_lists.h"

struct CameraView;

i32 Level_WalkVisibility(const LevelHeader& level, const CameraView& view, RenderListSet& lists);  // fills the lists; leaves in sight
