/*
 * Builds GPU packets for polygons, fills and icons and hands them to Packet_Add together with an
 * ordering table entry. The plain writers take packed words, leave the space check to their caller
 * and return what the entry holds afterwards. The icon writers first test for a missing icon and a
 * full arena, then size a Quad from the texture layout and the scale. They fit its x values to a
 * wide picture and join it with the texture words. Only x is changed for the wide picture, so
 * heights stay as scaled.
 */
#include "game/engine/picture/prims.h"

#include "game/engine/game_globals.h"
#include "game/engine/picture/packet.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>

template <class... Words> static u32 add(PrimArena& arena, u32* entry, Words... words) {
    Packet_Add(arena, entry, words...);
    return *entry;
}

static u32 plain(u32 rgb) { return rgb & 0xFFFFFF; }
static u32 coded(u32 code, u32 rgb) { return plain(rgb) | code << 24; }

u32 Prim_AddPolyF4(PrimArena& arena, u32* entry, u32 rgb, u32 xy0, u32 xy1, u32 xy2, u32 xy3) {
    return add(arena, entry, coded(PolyCode::F4, rgb), xy0, xy1, xy2, xy3);
}

u32 Prim_AddPolyG4(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2, u32 rgb3, u32 xy3) {
    // Only the first colour carries the command code; the other colour words have their top byte
    // cleared.
    return add(arena, entry, coded(PolyCode::G4, rgb0), xy0, plain(rgb1), xy1, plain(rgb2), xy2, plain(rgb3), xy3);
}

u32 Prim_AddPolyG3(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2) {
    return add(arena, entry, coded(PolyCode::G3, rgb0), xy0, plain(rgb1), xy1, plain(rgb2), xy2);
}

u32 Prim_AddFill(PrimArena& arena, u32* entry, u32 rgb, const ScreenRect& rect) {
    constexpr u32 Fill = 0x02;
    // A fill takes a position and a size, one word each, instead of four corners.
    return add(arena, entry, coded(Fill, rgb), u32(u16(rect.x)) | u32(u16(rect.y)) << 16, u32(u16(rect.width)) | u32(u16(rect.height)) << 16);
}

namespace {
struct Quad {  // corners on the screen, in the order of the texture's corners: upper left, upper right, lower left, lower right
    i16 x[4], y[4];
    u32 xy(int i) const { return u32(u16(x[i])) | u32(u16(y[i])) << 16; }
};

bool isFull(const PrimArena& arena) { return arena.cursor.get() > arena.limit.get(); }

// The far edges are added up in 32 bits and then cut to 16, the size of a packet's coordinates.
Quad rectangle(i32 x, i32 y, i32 width, i32 height) {
    const i16 left = i16(x), top = i16(y), right = i16(x + width), bottom = i16(y + height);
    return {{left, right, left, right}, {top, top, bottom, bottom}};
}

// The scale has 12 fraction bits: a size of 32 at scale 3072 gives 24. The shift rounds down.
i32 scaled(i32 size, i32 scale) { return size * scale >> 12; }
// Negative if the layout is mirrored, with u1 left of u0; the quad then extends to the left of x.
i32 widthOf(const TextureLayout& t) { return t.u1 - t.u0; }
i32 heightOf(const TextureLayout& t) { return t.v2 - t.v0; }

struct UvWords {
    u32 word[4];  // u and v of each corner; word[0] also has the palette, word[1] the page
};
// The blend mode of a textured polygon is in bits 5 and 6 of its page word. A blend of 4 means
// mode 3 and sets them to 0x60; a blend of 0 leaves the icon's own page as it is.
UvWords textureWords(const TextureLayout& t, u32 blend) {
    const u32 page = blend ? (t.page & ~0x60u) | ((blend - 1) & 3) << 5 : t.page;
    return {{u32(t.u0 | t.v0 << 8) | u32(t.palette) << 16, u32(t.u1 | t.v1 << 8) | page << 16, u32(t.u2 | t.v2 << 8), u32(t.u3 | t.v3 << 8)}};
}

// A colour of 0x80 in each channel leaves a texture's brightness unchanged, and Unmodulated tells
// the GPU to ignore the colour altogether.
constexpr u32 SemiTransparent = 2, Unmodulated = 1, Neutral = 0x808080;

void addTextured(PrimArena& arena, u32* entry, u32 code, const Quad& quad, const UvWords& uv) {
    add(arena, entry, coded(code, Neutral), quad.xy(0), uv.word[0], quad.xy(1), uv.word[1], quad.xy(2), uv.word[2], quad.xy(3), uv.word[3]);
}
u32 iconCode(u32 blend) { return PolyCode::FT4 | Unmodulated | (blend ? SemiTransparent : 0); }
}  // namespace

u32 Prim_AddRectF4(const ScreenRect& rect, u32 rgb, u32* entry, PrimArena& arena) {
    // Here the result is the arena's cursor, not the content of the entry as in the normal case.
    if (isFull(arena)) return arena.cursor.raw;
    const Quad quad = rectangle(rect.x, rect.y, rect.width, rect.height);
    return Prim_AddPolyF4(arena, entry, rgb, quad.xy(0), quad.xy(1), quad.xy(2), quad.xy(3));
}

void Prim_AddIconFT4(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, u32 blend, i32 scale, i32 anchor) {
    if (!icon || isFull(arena)) return;
    const TextureLayout& texture = icon->layout;
    Quad quad = rectangle(x, y, scaled(widthOf(texture), scale), scaled(heightOf(texture), scale));
    // The sign of the anchor chooses the method, so a real anchor position must be 0 or more.
    if (anchor < 0)
        Widescreen_NarrowQuad(quad.x);
    else
        Widescreen_SquashQuadX(quad.x, anchor);
    addTextured(arena, entry, iconCode(blend), quad, textureWords(texture, blend));
}

void Prim_AddRotatedSprite(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, u32 blend, i32 scale, u32 quarterTurns) {
    // by quarter turns: the corner of the texture that each corner on the screen shows
    constexpr u8 CornerAt[4][4] = {{0, 1, 2, 3}, {1, 3, 0, 2}, {3, 2, 1, 0}, {2, 0, 3, 1}};
    if (!icon || isFull(arena)) return;
    const TextureLayout& texture = icon->layout;
    const i32 width = scaled(widthOf(texture), scale), height = scaled(heightOf(texture), scale);
    // An odd number of quarter turns swaps the sides: an icon of 32 by 16 takes up 16 by 32 on the
    // screen.
    Quad quad = quarterTurns & 1 ? rectangle(x, y, height, width) : rectangle(x, y, width, height);
    // The narrowing comes before the corners are reordered, while the quad still has its left and
    // right corners in the usual places.
    Widescreen_NarrowQuad(quad.x);
    Quad turned;
    // The texture words stay in their order and the positions move instead. After one turn the
    // upper left position goes to slot 1, the texture's upper right corner, so the icon appears
    // turned anticlockwise.
    for (int i = 0; i < 4; ++i) {
        // The mask makes turns repeat after four: 5 is the same as 1.
        const u8 corner = CornerAt[quarterTurns & 3][i];
        turned.x[corner] = quad.x[i];
        turned.y[corner] = quad.y[i];
    }
    addTextured(arena, entry, iconCode(blend), turned, textureWords(texture, blend));
}

void Prim_AddIconGT4(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, const IconColours& colours, u32 blend, i32 scale) {
    if (!icon || isFull(arena)) return;
    const TextureLayout& texture = icon->layout;
    Quad quad = rectangle(x, y, scaled(widthOf(texture), scale), scaled(heightOf(texture), scale));
    Widescreen_NarrowQuad(quad.x);
    const UvWords uv = textureWords(texture, blend);
    const u32(&rgb)[4] = colours.corner;
    // Without the Unmodulated bit the corner colours tint the texture; 0x808080 leaves it as it
    // is.
    add(arena, entry, coded(PolyCode::GT4 | (blend ? SemiTransparent : 0), rgb[0]), quad.xy(0), uv.word[0], plain(rgb[1]), quad.xy(1), uv.word[1],
        plain(rgb[2]), quad.xy(2), uv.word[2], plain(rgb[3]), quad.xy(3), uv.word[3]);
}
