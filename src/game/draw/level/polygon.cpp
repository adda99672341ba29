/*
 * Builds packets and links them into an ordering table, and stores polygons at the near plane as
 * records up to `nearRecordCursor`. Both ways move a cursor forward through memory of limited
 * size. Packets are written without a test for space, so the caller has to make sure of it;
 * records are tested here and dropped if they don't fit.
 */
#include "game/draw/level/polygon.h"

#include "game/draw/leaf_maths.h"
#include "game/engine/game_globals.h"
#include "game/engine/native_scratch.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gte/pgeo.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr u32 TriangleCode = 0x34, QuadCode = 0x3C, SemiTransparent = 0x02;
constexpr u32 OpaquePage = u32(TexturePageOpaque) << 16;

// A page counts as opaque only if all of the OpaquePage bits are set: a quad's code is then 0x3C,
// otherwise 0x3E.
u32 blendBit(const PolygonTexture& texture, Blending blending) {
    return blending == Blending::Always || (texture.word[1] & OpaquePage) != OpaquePage ? SemiTransparent : 0;
}

// A packet has a tag, then three words for each corner: colour, position, texture.
template <int Count> void emit(PrimArena& arena, u32* entry, const TexturedCorner (&corner)[Count], const PolygonTexture& texture, u32 code) {
    constexpr u32 Words = 3 * Count;
    u32* const packet = arena.cursor;
    u32* word = packet + 1;
    for (int i = 0; i < Count; ++i, word += 3) {
        const ProjVertex& vertex = *corner[i].vertex;
        std::memcpy(word, vertex.colour, sizeof *word);
        word[1] = vertex.screen;
        word[2] = (i < 2 ? texture.word[i] & 0xFFFF0000 : 0) | corner[i].uv;
        if (Pgeo_On()) PrecisionCache_CopyXY(&word[1], &vertex.screen, vertex.screen);
    }
    // This must follow the loop, which overwrites the word. The code is merged into the colour's
    // top byte, which therefore has to be 0.
    packet[1] |= code << 24;
    // The packet goes in front of those already in the entry. The top byte holds the length
    // without the tag: 12 words for a quad, 9 for a triangle.
    packet[0] = (*entry & OtEnd) | Words << 24;
    *entry = PsxBridge_TokenForHostPointer(packet);
    arena.cursor = packet + 1 + Words;
    ++arena.count;
}
}  // namespace

void Prim_EmitTexturedTriangle(PrimArena& arena, u32* entry, const TexturedCorner (&corner)[3], const PolygonTexture& texture, Blending blending) {
    emit(arena, entry, corner, texture, TriangleCode | blendBit(texture, blending));
}

void Prim_EmitTexturedQuad(PrimArena& arena, u32* entry, const TexturedCorner (&corner)[4], const PolygonTexture& texture, Blending blending) {
    emit(arena, entry, corner, texture, QuadCode | blendBit(texture, blending));
}

bool PrimBuffer_HasRoom(u32 bytes) {
    const LevelScratch& scratch = Scratch().level;
    const u32 *const start = scratch.nearRecordBase, *const cursor = scratch.nearRecordCursor;
    if (!start || !cursor) return false;
    // The views share the memory evenly: with two players, each has half of the ClipEntries words.
    // The maximum prevents a division by 0.
    const u32* const end = start + ClipEntries / std::max<u32>(Game().playerCount, 1);
    return cursor >= start && cursor <= end && std::size_t(end - cursor) * sizeof *end >= bytes;
}

void NearRecord_Emit(u32* entry, const TexturedCorner* corner, int count, const PolygonTexture& texture, u32 flags) {
    const ProjVertex* points[4];
    for (int i = 0; i < count; ++i) points[i] = corner[i].vertex;
    if (count == 4) flags |= NearRecord::Quad;
    if (!Gte_FrustumCullTest(points, count).visible() || !PrimBuffer_HasRoom(NearRecord::size(flags))) return;

    LevelScratch& scratch = Scratch().level;
    NearRecord& record = *scratch.nearRecordCursor.as<NearRecord>();
    record.flags = flags;
    record.entry = entry;
    record.page = u16(texture.word[1] >> 16);
    record.palette = u16(texture.word[0] >> 16);
    for (int i = 0; i < count; ++i) {
        PreciseVertex_Copy(record.vertex[i], *points[i]);
        record.vertex[i].attribute = corner[i].uv;
    }
    scratch.nearRecordCursor = scratch.nearRecordCursor + NearRecord::size(flags) / sizeof(u32);
}
