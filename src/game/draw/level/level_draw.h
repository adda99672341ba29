// Draws the level's geometry.
#pragma once
#include "game/draw/render_lists.h"
#include "game/engine/view/display_buffer.h"

struct CameraView;

void RenderList_Reset(RenderListSet* lists, int views);  // call in each frame before `Level_WalkVisibility`

struct LevelFrame {
    RenderListSet* lists;  // one set for each view
    CameraView* views;
    LevelMesh* mesh;
    PrimArena* arena;
    const u32* quadBits[4];  // for each view a bit for each block, 1 if the view may show the block
    const u32* translucentTexture;
};
void LevelDraw_Frame(const LevelFrame& frame, int views);  // views: 1 to 4
