/*
 * Draws the level's blocks from chains of leaves, skipping those whose visibility bit is clear. A
 * block's nine points go into one shared scratch block, so each block must be finished before the
 * next is projected. Blocks that fail the projection check are collected in the pass's near list,
 * which LevelDraw_DetailBlocks or LevelDraw_TranslucentBlocks can then draw with near-plane
 * handling. Far blocks become one quad, or are split if a corner is near. The loops stop and
 * return false as soon as packet memory runs short.
 */
#include "game/draw/level/block_lists.h"

#include "core/ids/geometry.h"
#include "core/log.h"
#include "game/draw/leaf_maths.h"
#include "game/draw/level/block_points.h"
#include "game/draw/level/near_split.h"
#include "game/draw/level_stats.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/view_setup.h"
#include "game/engine/view/world_entries.h"

#include <algorithm>

namespace {
constexpr i32 LastSlot = 1020;  // last entry of a view's ordering table that level blocks use
constexpr const SplitFamily& FarFamily = split_families::Plain;
constexpr u32 TranslucentBytes = 6656, FarBytes = 9984;

// One entry covers 64 units of depth: depth 6400 with bias -2 gives 98 before the clamp, which
// keeps strongly biased blocks within the allowed entries.
u32* entryFor(const CameraView& view, i32 depth, i8 bias) { return view.ot + std::clamp(depth / 64 + bias, NearestWorldEntry, LastSlot); }

VertexBlock& ownPoints() { return Scratch().level.block[0]; }

bool isOfMesh(const LevelMesh& mesh, const BlockSpan* span) {
    if (!span || !span->first) return false;
    const std::ptrdiff_t first = span->first.get() - mesh.blocks.get();
    // The position is checked before the count, so that the unsigned subtraction can't wrap for a
    // pointer outside the mesh.
    return first >= 0 && u32(first) <= mesh.blockCount && span->count <= mesh.blockCount - u32(first);
}

// Reads the visibility bits of consecutive blocks. Each call of `take` returns whether the next block is visible.
class VisibleBits {
public:
    // `address` counts bits from the top of each word, `m_next` from the bottom: address 40
    // becomes 32 + 31 - 8 = 55, which is bit 23 of word 1. The following blocks take 56, 57 and so
    // on, across word borders.
    VisibleBits(const u32* bits, u16 address) : m_bits(bits), m_next((address & ~31u) + 31 - (address & 31)) {}
    bool take() {
        const u32 bit = m_next++;
        return m_bits[bit / 32] >> bit % 32 & 1;
    }

private:
    const u32* m_bits;
    u32 m_next;
};

// False: the packet memory is full.
template <class Draw> bool forEachVisible(const LevelPass& pass, const LeafLink* leaf, u32 bytes, Draw&& draw) {
    u32 leavesLeft = std::max(pass.mesh.blockCount, pass.mesh.nodeCount);  // a longer chain is damaged and leads back to itself
    for (; leaf && leavesLeft; leaf = leaf->next, --leavesLeft) {
        const BlockSpan* const span = leaf->blocks;
        if (!isOfMesh(pass.mesh, span)) continue;
        const LevelBlock* const first = span->first;
        VisibleBits bits(pass.quadBits, first->visibility);
        for (const LevelBlock* block = first; block != first + span->count; ++block) {
            // `bytes` must cover the most that `draw` can write for one block, because the loop
            // checks the space only between blocks.
            if (!LevelPass_HasSpace(pass, bytes)) return false;
            // `take` must run for hidden blocks too, as it also moves on to the next bit.
            if (bits.take()) draw(*block);
        }
    }
    return true;
}

template <class Draw> bool forEachNear(const LevelPass& pass, u32 bytes, Draw&& draw) {
    for (const ConsolePtr<LevelBlock>* block = pass.nearBlocks.block; *block; ++block) {
        if (!LevelPass_HasSpace(pass, bytes)) return false;
        draw(**block);
    }
    return true;
}

void leaveToNearList(const LevelPass& pass, const LevelBlock& block) { LevelList_Append(pass.nearBlocks, const_cast<LevelBlock*>(&block)); }

// Lives for one pass over the leaves. Each new collection starts again at the beginning of the
// pass's list, so near blocks found earlier must be drawn before that. The destructor ends the
// list even if the pass stops for lack of memory.
class NearBlockCollection {
public:
    explicit NearBlockCollection(const LevelPass& pass) : m_blocks(pass.nearBlocks) { Scratch().level.nearBlockCursor = m_blocks.block; }
    ~NearBlockCollection() { LevelList_Terminate(m_blocks); }

private:
    NearBlocks& m_blocks;
};

void drawQuad(const LevelPass& pass, const SplitFamily& family, const LevelBlock& block, int number, const LevelQuad& quad, bool nearPlane) {
    QuadDrawing drawing = {pass.arena, family, nullptr, nearPlane, false};
    const u32 triangles = Quad_VisibleTriangles(drawing, quad, Triangles::Both);
    if (!triangles) return;
    const i32 depth = quad.depth();
    const TextureLayout* const texture = Model_PickLod(Quad_TextureLayout(block, number), depth);
    if (!texture) return;
    // The quads of a block share points, and this sets the texture coordinates in them, so it has
    // to come right before the quad is drawn.
    Quad_ApplyTexture(quad, *texture);
    drawing.entry = entryFor(pass.view, depth, block.depthBias[number]);
    NearSplit_Draw(drawing, quad, triangles);
}

void drawQuads(const LevelPass& pass, const SplitFamily& family, const LevelBlock& block, bool nearPlane) {
    for (int i = 0; i < 4; ++i) {
        u8 points[4];
        Quad_CornerOrder(ownPoints(), i, points);
        drawQuad(pass, family, block, i, Quad_Of(ownPoints(), points), nearPlane);
    }
}

void drawTranslucent(const LevelPass& pass, const LevelBlock& block, bool nearPlane) {
    LevelBlock_FadeByDistance(ownPoints());
    for (int i = 0; i < 4; ++i) {
        const LevelQuad quad = Quad_Of(ownPoints(), split_shapes::Full.piece[i].point);
        const QuadDrawing drawing = {pass.arena, FarFamily, entryFor(pass.view, quad.depth(), block.depthBias[i]), nearPlane, true};
        NearSplit_Draw(drawing, quad, Quad_VisibleTriangles(drawing, quad, Triangles::Both));
    }
}

// Discs may have the level's translucent texture at an unknown place. Then the block's own one stands in.
void setTranslucentTexture(const LevelPass& pass, const LevelBlock& block) {
    constexpr u32 Opaque = u32(TexturePageOpaque) << 16;
    LevelScratch& scratch = Scratch().level;
    const TextureLayout* const own = pass.translucentTexture ? nullptr : Block_FarTexture(block);
    scratch.texWord0 = pass.translucentTexture ? pass.translucentTexture[0] : own ? Texture_FirstWord(*own) : 0;
    // The opaque page bits are removed from the block's own texture, which is used for translucent
    // drawing here. Without any texture both words are 0.
    scratch.texWord1 = pass.translucentTexture ? pass.translucentTexture[1] : own ? Texture_SecondWord(*own) & ~Opaque : 0;
    scratch.subUvTable = nullptr;
    scratch.quadOrient = 0;
    for (i32& part : gte.fc) part = 0;
}

bool isWater(const LevelBlock& block) {
    const LevelHeader* const level = Game().level;
    return block.quadFlags & ids::QuadFlag::Water && level && level->flags & ids::LevelFlag::Water;
}

void WaterBlock_Draw(const LevelPass& pass, const LevelBlock& block) {  // the block's nine points must be projected already
    Scratch().level.quadOrient = 0;
    for (int i = 0; i < 4; ++i) drawQuad(pass, FarFamily, block, i, Quad_Of(ownPoints(), split_shapes::Full.piece[i].point), false);
}

LevelQuad wholeBlock() { return Quad_Of(ownPoints(), {0, 1, 2, 3}); }

void Block_SetTexture(const TextureLayout& texture) {
    LevelScratch& scratch = Scratch().level;
    scratch.quadOrient = 0;
    scratch.subUvTable = nullptr;
    Quad_ApplyTexture(wholeBlock(), texture);
}

QuadDrawing drawingOfWhole(const LevelPass& pass, const LevelBlock& block) {
    return {pass.arena, FarFamily, entryFor(pass.view, wholeBlock().depth(), block.depthBias[0]), false, false};
}

void drawWhole(const LevelPass& pass, const LevelBlock& block, const TextureLayout& texture) {
    Block_SetTexture(texture);
    const QuadDrawing drawing = drawingOfWhole(pass, block);
    NearSplit_Draw(drawing, wholeBlock(), Quad_VisibleTriangles(drawing, wholeBlock(), Triangles::Both));
}

// Edges without a near end stay whole, so that neighbouring blocks meet without a crack. The block's nine points must be projected already.
void drawPartly(const LevelPass& pass, const LevelBlock& block, const TextureLayout& texture, u32 nearCorners) {
    // `nearCorners` picks the shape. A shape with `cells` is drawn as the block's four quads with
    // their own textures; the others cut up the single far texture.
    const SplitShape& shape = InQuarters[nearCorners];
    if (shape.cells) return drawQuads(pass, FarFamily, block, false);
    Block_SetTexture(texture);
    // Averages the corners' coordinates, so it must follow Block_SetTexture.
    Prim_SplitQuadUVs(ownPoints());
    NearSplit_DrawShape(drawingOfWhole(pass, block), shape, ownPoints());
}

void drawFarBlock(const LevelPass& pass, const LevelBlock& block) {
    const LevelVertex* const vertices = pass.mesh.vertices;
    const TextureLayout* const texture = Block_FarTexture(block);
    const bool water = isWater(block);
    // Water may go on without a far texture, because its path returns before `texture` is read.
    if (!texture && !water) return;
    Block_ProjectCorners(vertices, block, ownPoints());
    const u32 nearCorners = Quad_NearCorners(wholeBlock(), Scratch().level.lodDistance[0]);
    if (!water && !nearCorners) return drawWhole(pass, block, *texture);

    // The middles are projected only for water and for blocks with a near corner; a whole quad
    // needs the corners alone.
    Block_ProjectMiddles(vertices, block, ownPoints());
    if (water) return WaterBlock_Draw(pass, block);
    LevelBlock_GeomorphMiddles(ownPoints(), vertices, block);
    drawPartly(pass, block, *texture, nearCorners);
}

void drawSecondPassBlock(const LevelPass& pass, const LevelBlock& block) {
    const TextureLayout* const texture = Block_FarTexture(block);
    if (!texture) return;
    if (!LevelBlock_ProjectChecked(pass.mesh.vertices, block, ownPoints(), PointData::First)) return leaveToNearList(pass, block);
    const u32 nearCorners = Quad_NearCorners(wholeBlock(), Scratch().level.lodDistance[0]);
    // Near corners are tested before water, so close water goes through drawPartly like other
    // blocks, and only farther water gets here to WaterBlock_Draw.
    if (nearCorners) return drawPartly(pass, block, *texture, nearCorners);
    if (isWater(block))
        WaterBlock_Draw(pass, block);
    else
        drawWhole(pass, block, *texture);
}
}  // namespace

bool LevelPass_HasSpace(const LevelPass& pass, u32 bytes) {
    // The pointers count words, so their difference is turned into bytes. `reserve` has to stay
    // free on top of the requested bytes.
    const std::ptrdiff_t left = (pass.arena.end.get() - pass.arena.cursor.get()) * std::ptrdiff_t(sizeof(u32));
    if (left >= std::ptrdiff_t(bytes + pass.reserve)) return true;
    LevelStats_NoteReserveShort(pass.arena.end, pass.arena.cursor, bytes + pass.reserve);
    static i32 toldLevel = -1;
    // A shortage can come back in every frame, so the message is printed only when the level
    // number differs from the one told last.
    if (toldLevel != Game().levelId) NativeLog_Print("[VEK Native] level %d: no packet memory left, the rest of the level is not drawn\n", Game().levelId);
    toldLevel = Game().levelId;
    return false;
}

bool LevelMesh_DrawBlockList(const LevelPass& pass, const LeafLink* leaves, const SplitFamily& family) {
    const NearBlockCollection collection(pass);
    const LevelVertex* const vertices = pass.mesh.vertices;
    return forEachVisible(pass, leaves, family.blockBytes, [&](const LevelBlock& block) {
        // A block that fails is not drawn in this pass. LevelDraw_DetailBlocks projects the same
        // point data again when it draws the near list.
        if (!LevelBlock_ProjectChecked(vertices, block, ownPoints(), PointData::First)) return leaveToNearList(pass, block);
        if (!isWater(block)) LevelBlock_GeomorphMiddles(ownPoints(), vertices, block);  // flattens distant blocks; water keeps its shape
        drawQuads(pass, family, block, false);
    });
}

bool LevelMesh_DrawTranslucentBlockList(const LevelPass& pass, const LeafLink* leaves) {
    const NearBlockCollection collection(pass);
    return forEachVisible(pass, leaves, TranslucentBytes, [&](const LevelBlock& block) {
        setTranslucentTexture(pass, block);
        if (LevelBlock_ProjectChecked(pass.mesh.vertices, block, ownPoints(), PointData::Second))
            drawTranslucent(pass, block, false);
        else
            leaveToNearList(pass, block);
    });
}

bool LevelList_DrawSecondPass(const LevelPass& pass, const LeafLink* leaves) {
    const NearBlockCollection collection(pass);
    return forEachVisible(pass, leaves, TranslucentBytes, [&](const LevelBlock& block) { drawSecondPassBlock(pass, block); });
}

bool LevelList_DrawKind10(const LevelPass& pass, const LeafLink* leaves) {
    // No near list is collected here: these blocks are drawn at once, without near-plane handling.
    return forEachVisible(pass, leaves, FarBytes, [&](const LevelBlock& block) { drawFarBlock(pass, block); });
}

// Works on the list left by the latest collection, so it must run before another one starts. The
// points are projected again, since the scratch block has been reused, and without the check,
// because drawing now handles the near plane.
bool LevelDraw_DetailBlocks(const LevelPass& pass, const SplitFamily& family) {
    return forEachNear(pass, family.blockBytes, [&](const LevelBlock& block) {
        LevelBlock_Project(pass.mesh.vertices, block, ownPoints(), PointData::First);
        drawQuads(pass, family, block, true);
    });
}

// Does the same for blocks left over by LevelMesh_DrawTranslucentBlockList. The texture is set
// again for each block and the second point data is projected, as in that pass.
bool LevelDraw_TranslucentBlocks(const LevelPass& pass) {
    return forEachNear(pass, TranslucentBytes, [&](const LevelBlock& block) {
        setTranslucentTexture(pass, block);
        LevelBlock_Project(pass.mesh.vertices, block, ownPoints(), PointData::Second);
        drawTranslucent(pass, block, true);
    });
}
