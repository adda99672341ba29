// Draws the level's geometry, from the lists of blocks visible in each view.
#pragma once
#include "game/draw/render_lists.h"
#include "game/engine/view/display_buffer.h"

struct CameraView;

void RenderList_Reset(RenderListSet* lists, int views);  // call before the visibility walk

struct LevelFrame {
    RenderListSet* lists;  // one for each view, like `views`
    CameraView* views;
    LevelMesh* mesh;
    PrimArena* arena;
    const u32* quadBits[4];  // visible blocks of each view
    const u32* translucentTexture;
};
void LevelDraw_Frame(const LevelFrame& frame, int views);  // views: 1 to 4
