// A quad of the level or a piece of one: which of its triangles are visible, and which texture it gets. LevelScratch holds the texture that was applied last
// and the order of the quad's corners.
#pragma once
#include "game/draw/level/split_shapes.h"
#include "game/engine/scratchpad.h"

struct LevelQuad {
    ProjVertex* corner[4];
    using Corners = const ProjVertex* const[4];
    const Corners& corners() const { return reinterpret_cast<const Corners&>(corner); }
    i32 depth() const;  // the largest of the corners' depths
};
LevelQuad Quad_Of(VertexBlock& block, const u8 (&points)[4]);

// bits of LevelScratch::quadOrient: the quad's visible side is reversed; the texture is mirrored; only three corners get texture coordinates
namespace QuadOrder {
inline constexpr u32 Flipped = 1u << 31, MirroredTexture = 1u << 23, Triangle = 1u << 7;
}
inline constexpr u32 BothFaces = 1u << 31;  // bit of LevelScratch::blockFlags: both sides of the block are visible

i32 Gte_NormalClipIndexed(const ProjVertex& a, const ProjVertex& b, const ProjVertex& c);  // above 0: clockwise in a view that isn't mirrored; 0: no area
bool Quad_IsOffScreen(const LevelQuad& quad);                                              // true: all corners are beyond the same edge
u32 Quad_Facing(const LevelQuad& quad, u32 wanted);                                        // returns those of the wanted Triangles that may be visible

// quad: one of the block's four pieces, 0 to 3. Returns the records of its texture, or of an animated texture's present picture; null for none.
const TextureLayout* Quad_TextureLayout(const LevelBlock& block, int quad);
const TextureLayout* Block_FarTexture(const LevelBlock& block);  // texture of a block that is drawn as a single quad; null for none
// textures for the pieces into which a near quad is divided; null: each piece shows its part of the texture itself
const TextureLayout* Texture_Cells(const TextureLayout* records);
// records: null for a quad without a texture; then the function only returns null. Otherwise it returns the texture's record for this depth, and sets
// LevelScratch::subUvTable to the texture's cells, or to null if there are none.
const TextureLayout* Model_PickLod(const TextureLayout* records, i32 depth);
// makes this the present texture: sets the corners' texture coordinates, and texWord0 and texWord1 in LevelScratch
void Quad_ApplyTexture(const LevelQuad& quad, const TextureLayout& texture);
u32 Texture_FirstWord(const TextureLayout& texture);   // upper half: palette; lower half: the first corner's coordinates
u32 Texture_SecondWord(const TextureLayout& texture);  // upper half: page; lower half: the second corner's coordinates
