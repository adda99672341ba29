// A quad of the level: its visibility and its texture.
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

i32 Gte_NormalClipIndexed(const ProjVertex& a, const ProjVertex& b, const ProjVertex& c);  // above 0: clockwise in a view that isn't mirrored
bool Quad_IsOffScreen(const LevelQuad& quad);                                              // true: all corners are beyond the same edge of the view
u32 Quad_Facing(const LevelQuad& quad, u32 wanted);                                        // returns those of the wanted Triangles that may be visible

// `quad`: 0 to 3, a quarter of the block. Null: no texture
const TextureLayout* Quad_TextureLayout(const LevelBlock& block, int quad);
const TextureLayout* Block_FarTexture(const LevelBlock& block);  // texture of a block that is drawn as a single quad; null for none
// Textures for the pieces of a near quad. Null: the pieces show parts of the usual texture.
const TextureLayout* Texture_Cells(const TextureLayout* records);
// Chooses a texture's record for this depth, and sets LevelScratch::subUvTable. If `records` is null, returns null and sets nothing.
const TextureLayout* Model_PickLod(const TextureLayout* records, i32 depth);
// Also sets texWord0 and texWord1 in LevelScratch.
void Quad_ApplyTexture(const LevelQuad& quad, const TextureLayout& texture);
u32 Texture_FirstWord(const TextureLayout& texture);   // upper half: palette; lower half: the first corner's coordinates
u32 Texture_SecondWord(const TextureLayout& texture);  // upper half: page; lower half: the second corner's coordinates
