// Flat and shaded shapes, and icons that are turned or stretched.
#include "game/engine/fixed_math.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"

#include <algorithm>

namespace {
// The GPU reads points of a polyline until it meets PolyLineEnd. Translucent is a bit that is
// added to a polygon's command code.
constexpr u32 Translucent = 2, Line = 0x40, PolyLine = 0x48, PolyLineEnd = 0x55555555, SetDrawMode = 0xE1000E00;

// True only once the cursor has passed the limit; with the cursor exactly at the limit, one more
// packet is still written.
bool isFull(const PrimArena& arena) { return arena.cursor.get() > arena.limit.get(); }
// The casts to u16 keep the sign bits of a negative x out of y: x = -1, y = 2 gives 0x0002FFFF.
u32 place(i32 x, i32 y) { return u32(u16(x)) | u32(u16(y)) << 16; }
u32 plain(u32 rgb) { return rgb & 0xFFFFFF; }
// The first colour word of a packet has the command code in its top byte, so whatever the colour
// had there must be cleared first.
u32 coded(u32 code, u32 rgb) { return plain(rgb) | code << 24; }

struct Corners {
    u32 xy[4];  // upper left, upper right, lower left, lower right; x in the low half, y in the high half
};
Corners cornersOf(const ScreenRect& r) {
    const i32 right = r.x + r.width, bottom = r.y + r.height;
    return {{place(r.x, r.y), place(right, r.y), place(r.x, bottom), place(right, bottom)}};
}
}  // namespace

void Prim_AddTranslucentRect(const ScreenRect& rect, u32 rgb, u32 blendMode, u32* entry, PrimArena& arena) {
    if (isFull(arena)) return;
    const Corners at = cornersOf(rect);
    // An untextured polygon has no page word to carry the blend mode, so a draw mode word goes
    // ahead of it in the same packet. The mode sits in bits 5 and 6: Subtract (2) becomes 0x40.
    Packet_Add(arena, entry, SetDrawMode | blendMode << 5, 0u, coded(PolyCode::F4 | Translucent, rgb), at.xy[0], at.xy[1], at.xy[2], at.xy[3]);
}

void Prim_AddLineF2(i32 x0, i32 y0, i32 x1, i32 y1, u32 rgb, u32* entry, PrimArena& arena) {
    // A null cursor is never above the limit, so isFull alone would let it through.
    if (!arena.cursor || isFull(arena)) return;
    Packet_Add(arena, entry, coded(Line, rgb), place(x0, y0), place(x1, y1));
}

void Prim_AddQuadG4(const u32 (&xy)[4], const u32 (&rgb)[4], u32* entry, PrimArena& arena) {
    if (isFull(arena)) return;
    Prim_AddPolyG4(arena, entry, rgb[0], xy[0], rgb[1], xy[1], rgb[2], xy[2], rgb[3], xy[3]);
}

void Prim_AddRectOutline(const ScreenRect& rect, u32 rgb, u32* entry, PrimArena& arena) {
    const Corners at = cornersOf(rect);
    for (const int middle : {1, 2}) {  // one line goes through the upper right corner, one through the lower left
        if (isFull(arena)) return;
        // Corners 0-1-3 make the top and right sides, corners 0-2-3 the left and bottom ones. If
        // the arena fills up between the two packets, only the first half of the outline appears.
        Packet_Add(arena, entry, coded(PolyLine, rgb), at.xy[0], at.xy[middle], at.xy[3], PolyLineEnd);
    }
}

void Prim_AddGouraudRect(const ScreenRect& rect, const u32 (&rgb)[4], u32* entry, PrimArena& arena) { Prim_AddQuadG4(cornersOf(rect).xy, rgb, entry, arena); }

void Prim_AddWedgeG4(ScreenPoint tip, ScreenPoint p, ScreenPoint q, const u32 (&rgb)[3], u32* entry, PrimArena& arena) {
    // The GPU splits a quad into corners 0-1-2 and 1-2-3. With the tip given twice, one pixel
    // apart, the first triangle is a sliver and the second is the wedge itself.
    Prim_AddQuadG4({place(tip.x, tip.y - 1), place(p.x, p.y), place(tip.x, tip.y), place(q.x, q.y)}, {rgb[0], rgb[1], rgb[0], rgb[2]}, entry, arena);
}

void Prim_AddGradientBar(const ScreenRect& rect, const u32* stops, u32* entry, PrimArena& arena) {
    constexpr u32 Last = 100;
    // Each pass also reads the next stop, so the list must end with a stop at 100 or more, or the
    // loop runs past it.
    for (; *stops >> 24 < Last; ++stops) {
        // With stops at 0, 50 and 100 and a height of 40, the bands start at 0 and 20. Each is 21
        // high, so the first overlaps the second by one line.
        const i32 top = rect.height * i32(stops[0] >> 24) / 100, bottom = rect.height * i32(stops[1] >> 24) / 100;
        Prim_AddGouraudRect({rect.x, i16(rect.y + top), rect.width, i16(bottom - top + 1)}, {stops[0], stops[0], stops[1], stops[1]}, entry, arena);
    }
}

void Prim_AddIconSprite(const IconEntry* icon, const ScreenRect& rect, u32 rgb, u32* entry, PrimArena& arena) {
    // Nine words: one for the colour and code, and a position and a texture word for each of four
    // corners.
    if (!icon || !Packet_HasSpace(arena, 9)) return;
    const TextureLayout& t = icon->layout;
    // The texture corners are rebuilt from the smallest and largest u and v, so a layout stored
    // mirrored or turned is shown as it lies in the texture page.
    const auto [left, right] = std::minmax({t.u0, t.u1, t.u2});
    const auto [top, bottom] = std::minmax({t.v0, t.v1, t.v2});
    const Corners at = cornersOf(rect);
    Packet_Add(arena, entry, coded(PolyCode::FT4, rgb), at.xy[0], u32(left | top << 8) | u32(t.palette) << 16, at.xy[1],
               u32(right | top << 8) | u32(t.page) << 16, at.xy[2], u32(left | bottom << 8), at.xy[3], u32(right | bottom << 8));
}

void Prim_AddIconGT4Alt(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, const IconColours& colours, u32 blend, i32 scale, u32 angle) {
    if (!icon || isFull(arena)) return;
    const TextureLayout& t = icon->layout;
    // The shift by 13 is 12 for the fraction of the scale and 1 for halving: a width of 32 at
    // scale 4096 gives 16.
    const i32 halfWidth = (t.u1 - t.u0) * scale >> 13, halfHeight = (t.v3 - t.v0) * scale >> 13;
    const i32 cosine = Math_Cos(i32(angle)), sine = Math_Sin(i32(angle));
    // Screen y grows downwards, so a positive angle turns anticlockwise: with sine 4096 and cosine
    // 0, the offset (16, 0) ends up 16 above the centre.
    const auto turned = [&](i32 dx, i32 dy) { return place(x + (dx * cosine >> 12) + (dy * sine >> 12), y + (dy * cosine >> 12) - (dx * sine >> 12)); };
    const u32 page = blend ? (t.page & ~0x60u) | ((blend - 1) & 3) << 5 : t.page;
    const u32(&rgb)[4] = colours.corner;
    Packet_Add(arena, entry, coded(PolyCode::GT4 | (blend ? Translucent : 0), rgb[0]), turned(-halfWidth, -halfHeight),
               u32(t.u0 | t.v0 << 8) | u32(t.palette) << 16, plain(rgb[1]), turned(halfWidth + 1, -halfHeight), u32(t.u1 | t.v1 << 8) | page << 16,
               plain(rgb[2]), turned(-halfWidth, halfHeight + 1), u32(t.u2 | t.v2 << 8), plain(rgb[3]), turned(halfWidth + 1, halfHeight + 1),
               u32(t.u3 | t.v3 << 8));
}
