// Which parts of the level a view sees.
#pragma once
#include "game/draw/render_lists.h"

// Fills the render lists of the view that Camera_LoadViewState loaded last; returns how many leaves of the tree are in sight.
i32 Level_WalkVisibility(const LevelMesh& mesh, const ViewLists& visible, int views, RenderListSet& lists);
