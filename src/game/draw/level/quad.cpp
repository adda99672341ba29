/*
 * Decides whether a quad can be seen, which texture record suits its depth, and which coordinates
 * its corners get. The texture functions lead from a block's pointer to a group of records, then
 * to one record, then to the corners. `Model_PickLod` and `Quad_ApplyTexture` leave results in the
 * scratchpad for the code that divides and emits the quad, so they must run before it.
 */
#include "game/draw/level/quad.h"

#include "game/engine/game_globals.h"
#include "game/engine/loading/reloc_map.h"
#include "psx/gte/pgeo.h"

#include <algorithm>

i32 LevelQuad::depth() const { return std::max({corner[0]->depth, corner[1]->depth, corner[2]->depth, corner[3]->depth}); }

// The corners point into the block, so quads with a common point share its vertex. Texture
// coordinates written for one quad can be overwritten by the next, so the first must be emitted
// before that.
LevelQuad Quad_Of(VertexBlock& block, const u8 (&points)[4]) {
    return {{&block.vertex[points[0]], &block.vertex[points[1]], &block.vertex[points[2]], &block.vertex[points[3]]}};
}

// The exact positions are enlarged, since the geometry unit takes very small areas for 0, which would leave holes.
static void loadScreen(int slot, const ProjVertex& vertex) {
    constexpr float Enlarged = 4;
    gte.sxy[slot].word = vertex.screen;
    if (!Pgeo_On()) return;
    const PreciseScreenEntry* const precise = PrecisionCache_FindXY(&vertex.screen, vertex.screen);
    PreciseFifo[slot] = precise ? PreciseScreen{precise->x * Enlarged, precise->y * Enlarged, precise->depth, vertex.screen, 1} : PreciseScreen{};
}

// With exact positions the area is 4 * 4 = 16 times as large, so 0.1 counts as 1.6. Callers can
// rely on the sign, not on the size.
i32 Gte_NormalClipIndexed(const ProjVertex& a, const ProjVertex& b, const ProjVertex& c) {
    loadScreen(0, a);
    loadScreen(1, b);
    loadScreen(2, c);
    Gte_Execute(GteCommand::NCLIP);
    // Later commands must not take the enlarged positions for real ones.
    for (PreciseScreen& enlarged : PreciseFifo) enlarged.valid = 0;
    return gte.mac[0];
}

bool Quad_IsOffScreen(const LevelQuad& quad) {
    constexpr i32 Margin = 2;  // exact positions differ a little from the integer ones
    const u32 limit = Scratch().level.screenLimit;
    const i32 right = i32(limit & 0xFFFF) + Margin, bottom = i32(limit >> 16) + Margin;
    i32 minX = INT16_MAX, minY = INT16_MAX, maxX = INT16_MIN, maxY = INT16_MIN;
    for (const ProjVertex* corner : quad.corner) {
        const i32 x = i16(corner->screen), y = i16(corner->screen >> 16);
        minX = std::min(minX, x), maxX = std::max(maxX, x);
        minY = std::min(minY, y), maxY = std::max(maxY, y);
    }
    return maxX < -Margin || maxY < -Margin || minX >= right || minY >= bottom;
}

u32 Quad_Facing(const LevelQuad& quad, u32 wanted) {
    if (Quad_IsOffScreen(quad)) return 0;
    const LevelScratch& scratch = Scratch().level;
    if (scratch.blockFlags & BothFaces) return wanted;
    const i32 sign = scratch.quadOrient & QuadOrder::Flipped ? -1 : 1;
    const auto& p = quad.corner;
    u32 seen = 0;
    if (wanted & Triangles::First && sign * i64(Gte_NormalClipIndexed(*p[0], *p[1], *p[2])) > 0) seen |= Triangles::First;
    // The order 3, 1, 2 runs against 0, 1, 2, hence the opposite sign. Corners at (0, 0), (8, 0),
    // (0, 8) and (8, 8) give 64 for the first triangle and -64 for the second, so both are seen.
    if (wanted & Triangles::Second && sign * i64(Gte_NormalClipIndexed(*p[3], *p[1], *p[2])) < 0) seen |= Triangles::Second;
    return seen;
}

static const TextureLayout* layoutAt(u32 address) {
    if (!PsxSpace_IsAddress(address)) return nullptr;
    const auto* layout = static_cast<const TextureLayout*>(PsxSpace_ToHost(address));
    // Four records must fit, since `Model_PickLod` can return the last of them.
    return PsxSpace_Contains(layout, 4 * sizeof *layout) && layout->page < TexturePageLimit ? layout : nullptr;
}

const TextureLayout* Quad_TextureLayout(const LevelBlock& block, int quad) {
    const TaggedConsolePtr texture = block.texture[quad];
    if (!texture.tagged()) return layoutAt(texture.raw);
    const u32 animation = texture.raw & ~3u;
    return PsxSpace_IsAddress(animation) ? layoutAt(static_cast<const AnimatedTexture*>(PsxSpace_ToHost(animation))->target.raw) : nullptr;
}

const TextureLayout* Block_FarTexture(const LevelBlock& block) { return layoutAt(block.farTexture.raw); }

// After three records, from far to near, a texture has a fourth one or a pointer to its cells: textures for the pieces of a near quad.
const TextureLayout* Texture_Cells(const TextureLayout* records) {
    const u32* const word = reinterpret_cast<const u32*>(records + 3);
    if (i32(*word) >= 0) return nullptr;
    // The top bit alone doesn't prove that the word is a pointer, so the relocation map has to
    // confirm it.
    return RelocMap_Query(Game().level.get(), word) == 0 ? nullptr : layoutAt(*word);
}

const TextureLayout* Model_PickLod(const TextureLayout* records, i32 depth) {
    if (!records) return nullptr;
    LevelScratch& scratch = Scratch().level;
    const TextureLayout* const cells = Texture_Cells(records);
    // This is stored even if null, so that the cells of an earlier quad aren't used for this one.
    scratch.subUvTable = const_cast<TextureLayout*>(cells);
    const i32(&distance)[7] = scratch.lodDistance;
    // Each limit that the depth is below moves one record on: below the first two only, the result
    // is records + 2. With cells that is the maximum, because their pointer lies in the fourth
    // record's place.
    return records + (depth < distance[2]) + (depth < distance[3]) + (depth < distance[4] && !cells);
}

u32 Texture_FirstWord(const TextureLayout& texture) { return u32(texture.palette) << 16 | u32(texture.v0) << 8 | texture.u0; }
u32 Texture_SecondWord(const TextureLayout& texture) { return u32(texture.page) << 16 | u32(texture.v1) << 8 | texture.u1; }

void Quad_ApplyTexture(const LevelQuad& quad, const TextureLayout& texture) {
    LevelScratch& scratch = Scratch().level;
    scratch.texWord0 = Texture_FirstWord(texture);
    scratch.texWord1 = Texture_SecondWord(texture);
    const auto uv = [](u8 u, u8 v) { return u16(v << 8 | u); };
    const u16 corners[4] = {uv(texture.u0, texture.v0), uv(texture.u1, texture.v1), uv(texture.u2, texture.v2), uv(texture.u3, texture.v3)};
    const int mirrored = scratch.quadOrient & QuadOrder::MirroredTexture ? 1 : 0;
    const int count = scratch.quadOrient & QuadOrder::Triangle ? 3 : 4;
    // If `mirrored` is 1, the index swaps corners 0 and 1, and corners 2 and 3.
    for (int i = 0; i < count; ++i) quad.corner[i]->attribute = corners[i ^ mirrored];
}
