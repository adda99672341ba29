// The game's scratchpad: 1 KiB of working memory, which the parts of a frame use one after the other.
#pragma once
#include "game/engine/coll_query.h"
#include "game/engine/formats/level_format.h"
#include "psx/fixed_blocks.h"

struct CameraView;
struct RenderListSet;

// Vertices nearer than LevelScratch::nearFlagDepth can't be projected. Down to a sixteenth of that depth, their polygons are enlarged around the eye, so that a
// wall beside the camera has no gap.
inline constexpr i32 NearestPart = 16;

struct ProjVertex {
    SVec3 position;
    u16 attribute;  // first a value of the LevelVertex, later the texture coordinate: u in the low byte, v in the high byte
    u8 colour[4];
    u32 screen;  // x in the low half, y in the high half
    u16 depth;
    // in level blocks: isNear: depth below LevelScratch::nearFlagDepth; tooNear: below a sixteenth of that
    u8 isNear, tooNear;
};
struct VertexBlock {  // `vertex` of a level block: 0-3 are the corners, 4-8 the points between them: top, left, centre, right, bottom
    ProjVertex vertex[9];
    u32 quarterWord;
};
static_assert(sizeof(ProjVertex) == 20 && sizeof(VertexBlock) == 184);

struct LevelScratch {  // working values while the level is drawn; several fields are unused
    Ptr<u32> primitiveLimit;
    u32 listIndex4;
    Ptr<RenderListSet> renderLists;
    Ptr<CameraView> view;
    Ptr<const u32> visBits;
    i32 lodDistance[7];
    Ptr<CameraView> views[4];
    Ptr<const u32> viewVisBits[4];
    u32 drawerId;
    Ptr<u32> nearRecordCursor, nearRecordEnd;
    i32 nearFlagDepth;
    Ptr<u32> nearRecordBase;
    Ptr<ConsolePtr<LevelBlock>> nearBlockCursor;
    i32 blocksLeft;
    u32 screenLimit;  // size of the view: width in the low half, height in the high half
    u32 emitterSelect;
    u32 faceFlags, spare120;
    u32 blockFlags;  // LevelBlock::drawWord of the block that is being drawn
    u32 spare128;
    ConsolePtr<TextureLayout> subUvTable;
    Ptr<const u32> translucentTexture;
    Ptr<u32> savedCursor[4];  // by view: value of nearRecordCursor, kept while other views are drawn
    u32 splitPattern;
    u32 spare160[7];
    i32 visCounter;
    Ptr<const u32> visWordAddress;
    u32 visCurrentWord;
    u32 spare200[9];
    u32 cornerOrders[24];
    u32 patternTable[15], emitterTable[3];
    u32 quadOrient;
    i32 fadeCentreX, fadeCentreZ;
    u32 texWord0, texWord1, texWord2;
    u32 texSaved0, texSaved1;
    VertexBlock block[3];  // usually the points of a level block, and those of its first and second split
    u32 spare988[9];
};
static_assert(offsetof(LevelScratch, lodDistance) == 20 && offsetof(LevelScratch, nearFlagDepth) == 92 && offsetof(LevelScratch, nearBlockCursor) == 100);
static_assert(offsetof(LevelScratch, screenLimit) == 108 && offsetof(LevelScratch, blockFlags) == 124 && offsetof(LevelScratch, subUvTable) == 132);
static_assert(offsetof(LevelScratch, splitPattern) == 156 && offsetof(LevelScratch, visCounter) == 188 && offsetof(LevelScratch, cornerOrders) == 236);
static_assert(offsetof(LevelScratch, patternTable) == 332 && offsetof(LevelScratch, quadOrient) == 404 && offsetof(LevelScratch, texSaved0) == 428);
static_assert(offsetof(LevelScratch, block) == 436 && sizeof(LevelScratch) == 1024);

struct CollScratch {
    u8 spare[112];
    u16 nodeStack[72];
    CollQuery query;
};

union Scratchpad {
    u32 words[256];
    LevelScratch level;
    CollScratch collision;
    struct {
        u32 xy, z;
    } modelVertices[128];  // unused
};
static_assert(sizeof(Scratchpad) == 1024);

inline Scratchpad& Scratch() { return FixedBlock_As<Scratchpad, fixed_blocks::Scratch>(); }
