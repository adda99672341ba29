// The level's geometry, from the lists of what each view sees.
#pragma once
#include "game/draw/render_lists.h"
#include "game/engine/view/display_buffer.h"

struct CameraView;

void RenderList_Reset(RenderListSet* lists, int views);  // before the visibility walk

struct LevelFrame {
    RenderListSet* lists;  // one a view, as the views
    CameraView* views;
    LevelMesh* mesh;
    PrimArena* arena;
    const u32* quadBits[4];  // of each view: blocks that it sees
    const u32* translucentTexture;
};
void LevelDraw_Frame(const LevelFrame& frame, int views);  // 1 to 4
