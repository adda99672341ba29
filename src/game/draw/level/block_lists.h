// Draws the blocks of one render list in one view. All functions return false if the packet memory has no space for another block.
#pragma once
#include "game/draw/level/split_shapes.h"
#include "game/draw/render_lists.h"
#include "game/engine/view/camera_view.h"
#include "game/engine/view/display_buffer.h"

struct LevelPass {
    const CameraView& view;
    const LevelMesh& mesh;
    PrimArena& arena;
    const u32* quadBits;  // a bit for each block; 1: the view may show the block
    u32 reserve;          // packet memory to leave for the other views, in bytes
    NearBlocks& nearBlocks;
    const u32* translucentTexture;
};
// true: `bytes` are free, besides the reserve for the other views
bool LevelPass_HasSpace(const LevelPass& pass, u32 bytes);

// The next three functions don't draw blocks that reach the near plane. They collect these blocks in nearBlocks, for the last two functions of this file.
bool LevelMesh_DrawBlockList(const LevelPass& pass, const LeafLink* leaves, const SplitFamily& family);
bool LevelMesh_DrawTranslucentBlockList(const LevelPass& pass, const LeafLink* leaves);
bool LevelList_DrawSecondPass(const LevelPass& pass, const LeafLink* leaves);  // draws each block as one quad, except for water and blocks with a near corner

bool LevelList_DrawKind10(const LevelPass& pass, const LeafLink* leaves);  // draws distant blocks as one quad each, except water and blocks with a near corner

// These two functions draw the blocks in nearBlocks.
bool LevelDraw_DetailBlocks(const LevelPass& pass, const SplitFamily& family);
bool LevelDraw_TranslucentBlocks(const LevelPass& pass);
