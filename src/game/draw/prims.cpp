/*
 * Builds drawing packets and links them into the lists of an ordering table. The `Prim_AddPoly`
 * functions pass their words to `add`, which takes room at the arena's cursor, while the grid
 * functions write where the caller says and leave the arena alone. Both ways end in `writePacket`,
 * which puts the packet before the former head of the list.
 */
#include "game/draw/prims.h"

#include "psx/gpu/link_bridge.h"

#include <algorithm>
#include <array>

// A packet is a tag (length, link to the next packet) and its words.
template <std::size_t N> static u32 writePacket(u32* at, u32* entry, const std::array<u32, N>& words) {
    *at = (*entry & OtEnd) | u32(N) << 24;
    std::copy(words.begin(), words.end(), at + 1);
    // The tag already holds the former head, so the entry may be overwritten now. Of the packets
    // in one entry, the last added is drawn first.
    return *entry = PsxBridge_TokenForHostPointer(at);
}

template <class... Words> static u32 add(PrimArena& arena, u32* entry, Words... words) {
    u32* const packet = arena.cursor;
    // One word more than the data, for the tag: an F4 packet has 5 words and moves the cursor by
    // 6.
    arena.cursor = packet + 1 + sizeof...(words);
    return writePacket(packet, entry, std::array{words...});
}

static u32 plain(u32 rgb) { return rgb & 0xFFFFFF; }
// The colour's own top byte is cleared first, since it would mix with the code: F4 with 0x102030
// gives 0x28102030.
static u32 coded(u32 code, u32 rgb) { return plain(rgb) | code << 24; }

u32 Prim_AddPolyF4(PrimArena& arena, u32* entry, u32 rgb, u32 xy0, u32 xy1, u32 xy2, u32 xy3) {
    return add(arena, entry, coded(PolyCode::F4, rgb), xy0, xy1, xy2, xy3);
}

u32 Prim_AddPolyG4(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2, u32 rgb3, u32 xy3) {
    return add(arena, entry, coded(PolyCode::G4, rgb0), xy0, plain(rgb1), xy1, plain(rgb2), xy2, plain(rgb3), xy3);
}

u32 Prim_AddPolyG3(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2) {
    return add(arena, entry, coded(PolyCode::G3, rgb0), xy0, plain(rgb1), xy1, plain(rgb2), xy2);
}

u32 Prim_AddPolyF3TopRow(PrimArena& arena, u32* entry, u32 rgb, i32 x0, i32 x1, u32 xy2) {
    // The upper half, y, stays 0. The cast to u16 keeps a negative x out of it: -1 becomes
    // 0x0000FFFF.
    return add(arena, entry, coded(PolyCode::F3, rgb), u32(u16(x0)), u32(u16(x1)), xy2);
}

u32* Prim_AddGridQuadFT4(GridQuadScratch& s, u32* at, u32* entry, const GridCorner (&corner)[4]) {
    for (int i = 0; i < 4; ++i) {
        // The limit applies before the shift to the texture's place: u 70 with limit 63, origin
        // 128 and bias 0 gives 191.
        const u32 u = std::min<u16>(u16(corner[i].uv), s.uLimit) + s.uOrigin - s.uBias;
        const u32 v = std::min<u16>(u16(corner[i].uv >> 16), s.vLimit) + s.vOrigin;
        // Only the lower half is replaced, so the caller's palette and texture page survive from
        // quad to quad.
        s.uv[i] = (s.uv[i] & 0xFFFF0000) | (v & 0xFF) << 8 | (u & 0xFF);
    }
    const std::array words{coded(PolyCode::FT4, s.colour), corner[0].xy, s.uv[0], corner[1].xy, s.uv[1], corner[2].xy, s.uv[2], corner[3].xy, s.uv[3] & 0xFFFF};
    writePacket(at, entry, words);
    return at + 1 + words.size();
}

namespace {
struct GridPattern {
    u8 xyRow[4], uvRow[4];  // the corners' columns are a, b, a, b
};
// Positions and texture coordinates may come from different rows: here the first two corners take
// xy from row 2, but uv from row 1.
constexpr GridPattern RowsA{{2, 2, 0, 0}, {1, 1, 0, 0}};
constexpr GridPattern RowsB{{0, 0, 1, 1}, {0, 0, 2, 2}};
constexpr GridPattern RowsC{{0, 0, 1, 2}, {0, 0, 2, 1}};

u32* addPattern(GridQuadScratch& s, u32* at, u32* entry, const GridPattern& pattern, u32 a, u32 b) {
    GridCorner corner[4];
    for (u32 i = 0; i < 4; ++i) {
        // Cells are words of four bytes, so the byte offset 8 means column 2. Offsets up to 32
        // stay within the nine columns.
        const u32 column = (i & 1 ? b : a) / 4;
        corner[i] = {s.cell[pattern.xyRow[i]][column], s.cell[pattern.uvRow[i]][column]};
    }
    return Prim_AddGridQuadFT4(s, at, entry, corner);
}
}  // namespace

u32* Prim_AddGridQuadFT4RowsA(GridQuadScratch& s, u32* at, u32* entry, u32 a, u32 b) { return addPattern(s, at, entry, RowsA, a, b); }
u32* Prim_AddGridQuadFT4RowsB(GridQuadScratch& s, u32* at, u32* entry, u32 a, u32 b) { return addPattern(s, at, entry, RowsB, a, b); }
u32* Prim_AddGridQuadFT4RowsC(GridQuadScratch& s, u32* at, u32* entry, u32 a, u32 b) { return addPattern(s, at, entry, RowsC, a, b); }
