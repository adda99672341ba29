// Finds the parts of the level that are visible in a view.
#pragma once
#include "game/draw/render_lists.h"

// Fills the render lists of the view that `Camera_LoadViewState` loaded last. Returns the number of visible leaves.
i32 Level_WalkVisibility(const LevelMesh& mesh, const ViewLists& visible, int views, RenderListSet& lists);
