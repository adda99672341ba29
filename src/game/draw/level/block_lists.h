// Draws the blocks of one render list in one view. All answer false when the packet memory has no room for another block.
#pragma once
#include "game/draw/level/split_shapes.h"
#include "game/draw/render_lists.h"
#include "game/engine/view/camera_view.h"
#include "game/engine/view/display_buffer.h"

struct LevelPass {
    const CameraView& view;
    const LevelMesh& mesh;
    PrimArena& arena;
    const u32* quadBits;  // blocks that the view sees
    u32 reserve;          // bytes to leave for what comes after
    NearBlocks& nearBlocks;
    const u32* translucentTexture;
};
bool LevelPass_HasRoom(const LevelPass& pass, u32 bytes);  // tells the log the first time that a level finds none

// These pass on to nearBlocks what reaches the near plane.
bool LevelMesh_DrawBlockList(const LevelPass& pass, const LeafLink* leaves, const SplitFamily& family);
bool LevelMesh_DrawTranslucentBlockList(const LevelPass& pass, const LeafLink* leaves);
bool LevelList_DrawSecondPass(const LevelPass& pass, const LeafLink* leaves);  // with one texture a block unless it is near

bool LevelList_DrawKind10(const LevelPass& pass, const LeafLink* leaves);  // far away: one quad a block

// What is left in nearBlocks.
bool LevelDraw_DetailBlocks(const LevelPass& pass, const SplitFamily& family);
bool LevelDraw_TranslucentBlocks(const LevelPass& pass);
