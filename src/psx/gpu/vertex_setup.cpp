/*
 * Writes a primitive's positions, texture data and colours into free vertices behind the batch; a
 * commit function then makes them count by raising `vertexCount`. Positions come first, since
 * `setPosition` clears the whole vertex. For polygons the commit step pushes the corners outward
 * where the level asks for it, turns a quad into two triangles and leaves out triangles that are
 * too large, unless the packet is marked against that.
 */
#include "psx/gpu/vertex_setup.h"

#include "psx/gpu/gpu_state.h"
#include "psx/gpu/precise_primitive.h"
#include "psx/gpu/texture_page.h"
#include "psx/gpu/widescreen.h"
#include "psx/gte/gte.h"
#include "renderer/renderer.h"

#include <algorithm>
#include <cmath>

namespace {
// The cast keeps the sign: 0xFFF0 is -16.
i32 xOf(u32 word) { return i16(word); }
i32 yOf(u32 word) { return i16(word >> 16); }

void setPosition(RenderVertex& v, PixelPoint at, const TargetOrigin& origin) {
    v = {};
    v.x = float(at.x) + origin.x;
    v.y = float(at.y) + origin.y;
}

void setTexture(RenderVertex& v, i32 u, i32 w, const TextureWords& words) {
    v.page = TexPage::number(words.page);
    v.palette = i16(words.palette);
    v.u = u8(u);
    v.v = u8(w);
    // A colour part of 0x80 is about half of 255, so times 2 a neutral colour leaves the texel as
    // it is.
    v.multiplier = 2;
    // Tags 4 to 12 become 1 to 9; 0 means no recolouring.
    v.recolourTag = TexPage::hasRecolour(words.page) ? i8(TexPage::tag(words.page) - 3) : 0;
}

bool takesPrecisePositions(bool textured) {
    const PacketPlace& place = g_packet.place;
    // Mode 3 leaves x and y on whole pixels and adds only depth, for the packets named here.
    return PgeoMode == 1 || PgeoMode == 2 || (PgeoMode == 3 && (textured || place.inBuffer || place.preciseOutside));
}

// Moves the corners outward, so that no gaps show between neighbouring polygons.
void Poly_InflateEdges(RenderVertex* v, int count) {
    constexpr float Reach = 0.25f, Nothing = 0.001f;
    float x = 0, y = 0;
    for (int i = 0; i < count; ++i) {
        x += v[i].x / float(count);
        y += v[i].y / float(count);
    }
    for (int i = 0; i < count; ++i) {
        const float dx = v[i].x - x, dy = v[i].y - y, distance = std::sqrt(dx * dx + dy * dy);
        // A corner at the centre has no direction to move in, and the division would be by about
        // 0.
        if (distance <= Nothing) continue;
        // The corner moves 0.25 along the line from the centre: with dx 3 and dy 4, by 0.15 and
        // 0.2.
        v[i].x += dx / distance * Reach;
        v[i].y += dy / distance * Reach;
    }
}

void inflateLevelPolygon(int count) {
    const PacketPlace& place = g_packet.place;
    if (!g_gpuState.altMode || !place.inBuffer || place.depthReadOnly || g_batch.split[g_batch.splitCount - 1].deferred) return;
    // The vertices aren't counted yet, so they start at `vertexCount`. A quad must still have its
    // four corners here; expanding it afterwards copies the moved ones.
    Poly_InflateEdges(&g_batch.vertex[g_batch.vertexCount], count);
}
}  // namespace

TargetOrigin Gpu_TargetOrigin() {
    const DrawEnv& environment = g_gpuState.draw;
    const i16* const corner = environment.drawToDisplay ? g_gpuState.display.display : environment.clip;
    // With an offset of 330 and a corner at 320, x = 5 lands at 15 in the target.
    return {float(environment.offset[0] - corner[0]), float(environment.offset[1] - corner[1])};
}

void Vertex_SetPositions(RenderVertex* v, std::span<const u32* const> xy, bool textured) {
    const TargetOrigin origin = Gpu_TargetOrigin();
    for (std::size_t i = 0; i < xy.size(); ++i) setPosition(v[i], {xOf(*xy[i]), yOf(*xy[i])}, origin);
    if (takesPrecisePositions(textured)) PreciseVertex_ApplyToPrimitive(v, xy, origin.x, origin.y);
}

static bool standsUpright(const RenderVertex* v) { return v[0].y == v[1].y && v[2].y == v[3].y && v[0].x == v[2].x && v[1].x == v[3].x; }

void Vertex_SetTexture(RenderVertex* v, std::span<const u32* const> uv, const TextureWords& words) {
    // Smallest and largest u and v of the whole primitive; each of its vertices gets the same four
    // limits.
    u8 low[2] = {255, 255}, high[2] = {};
    for (const u32* word : uv)
        for (int axis = 0; axis < 2; ++axis) {
            const u8 value = u8(*word >> 8 * axis);
            low[axis] = std::min(low[axis], value);
            high[axis] = std::max(high[axis], value);
        }
    for (std::size_t i = 0; i < uv.size(); ++i) {
        setTexture(v[i], u8(*uv[i]), u8(*uv[i] >> 8), words);
        v[i].dither = TexPage::dithers(words.page) || words.dither;
        v[i].minU = low[0];
        v[i].minV = low[1];
        v[i].maxU = high[0];
        v[i].maxV = high[1];
    }
    // Reads the positions, so these must be set before.
    if (g_rendererOptions.textureFiltering && uv.size() == 4 && standsUpright(v))
        for (std::size_t i = 0; i < 4; ++i) v[i].nudgeX = v[i].nudgeY = -1;
    PolyDump_Texture(v, int(uv.size()), words);
}

void Vertex_SetUntextured(RenderVertex* v, int count, bool dither) {
    for (int i = 0; i < count; ++i) {
        v[i].multiplier = 1;
        v[i].dither = dither;
    }
}

void Vertex_SetColours(RenderVertex* v, std::span<const u32> rgb) { PolyDump_SetColours(v, rgb); }

void Vertex_SetRectPositions(RenderVertex* v, PixelPoint at, ScreenSize size) {
    const TargetOrigin origin = Gpu_TargetOrigin();
    // Bit 0 of `i` picks the right side, bit 1 the bottom: the order that `Quad_ExpandToTriangles`
    // needs.
    for (int i = 0; i < 4; ++i) setPosition(v[i], {at.x + (i & 1 ? size.width : 0), at.y + (i & 2 ? size.height : 0)}, origin);
}

void Vertex_SetRectTexture(RenderVertex* v, u32 uv, const TextureWords& words, ScreenSize size) {
    const i32 u = u8(uv), w = u8(uv >> 8);
    // Texture coordinates have 8 bits, so the far edge stops at 255: u = 200 with width 100 gives
    // `du` = 55, not 100.
    const i32 du = u + size.width < 256 ? size.width : 255 - u, dv = w + size.height < 256 ? size.height : 255 - w;
    for (int i = 0; i < 4; ++i) {
        setTexture(v[i], u + (i & 1 ? du : 0), w + (i & 2 ? dv : 0), words);
        v[i].nudgeX = v[i].nudgeY = g_rendererOptions.textureFiltering ? -1 : 0;
    }
}

void Line_OrderEndpoints(LineEnd& a, LineEnd& b) {
    if (b.at.x < a.at.x || (b.at.x == a.at.x && b.at.y < a.at.y)) std::swap(a, b);
}

void Vertex_SetLineQuad(RenderVertex* v, const LineEnd& a, const LineEnd& b) {
    const TargetOrigin origin = Gpu_TargetOrigin();
    const PixelPoint p = a.at, q = b.at;
    // `q.x` isn't less than `p.x`, so only the height needs `abs`. Flat lines are thickened
    // downward, others to the right: (10,5)-(20,8) gets the corners (10,5), (21,8), (10,6),
    // (21,9).
    const bool flat = std::abs(q.y - p.y) < q.x - p.x;
    const PixelPoint upper[2] = {p, flat ? PixelPoint{q.x + 1, q.y} : PixelPoint{p.x + 1, p.y}};
    const PixelPoint lower[2] = {flat ? PixelPoint{p.x, p.y + 1} : PixelPoint{q.x, q.y + 1}, {q.x + 1, q.y + 1}};
    for (int i = 0; i < 2; ++i) {
        setPosition(v[i], upper[i], origin);
        setPosition(v[i + 2], lower[i], origin);
    }
    Vertex_SetUntextured(v, 4, false);
    const u32 rgb[4] = {a.rgb, flat ? b.rgb : a.rgb, flat ? a.rgb : b.rgb, b.rgb};
    Vertex_SetColours(v, rgb);
}

bool Gpu_PrimTooLarge(std::span<const u32* const, 3> xy) {
    constexpr i32 WidestSpan = 1023, HighestSpan = 511;
    const auto [left, right] = std::minmax({xOf(*xy[0]), xOf(*xy[1]), xOf(*xy[2])});
    const auto [top, bottom] = std::minmax({yOf(*xy[0]), yOf(*xy[1]), yOf(*xy[2])});
    // In a 4:3 picture, widths from 1024 on are too large; in 16:9 the factor is 1536 and the
    // limit 768.
    return (right - left) * 2048 >= (WidestSpan + 1) * Widescreen_Factor2048() || bottom - top > HighestSpan;
}

bool Gpu_TexPageInRegion(u16 page) {
    constexpr i32 PageSize = 256;
    const DrawEnv& environment = g_gpuState.draw;
    const i32 left = (page & 15) * 64, top = (page & 16) * 16;
    const i32 x = environment.clip[0], y = environment.clip[1], width = environment.clip[2], height = environment.clip[3];
    if (!environment.drawToDisplay || TexPage::source(page) != TexPage::Vram || !TexPage::direct(page) || width < 1 || height < 1) return false;
    // Two areas overlap if each starts before the other ends: page 5 covers x 320 to 575 and so
    // meets a clip area that starts at 500.
    return left < x + width && x < left + PageSize && top < y + height && y < top + PageSize;
}

void Quad_ExpandToTriangles() {
    RenderVertex* const v = &g_batch.vertex[g_batch.vertexCount];
    v[5] = v[3];  // the quad becomes the triangles 0 1 2 and 1 2 3
    v[4] = v[2];
    v[3] = v[1];
}

void Poly_CommitTriangle(std::span<const u32* const, 3> xy) {
    Split_BreakForDepthless();
    inflateLevelPolygon(3);
    // If the count stays, the next primitive overwrites these vertices.
    if (g_packet.place.noSizeCull || !Gpu_PrimTooLarge(xy)) g_batch.vertexCount += 3;
}

void Poly_CommitQuad(std::span<const u32* const, 4> xy) {
    Split_BreakForDepthless();
    inflateLevelPolygon(4);
    Quad_ExpandToTriangles();
    RenderVertex* const v = &g_batch.vertex[g_batch.vertexCount];
    const bool cull = !g_packet.place.noSizeCull;
    const bool first = !cull || !Gpu_PrimTooLarge(xy.first<3>()), second = !cull || !Gpu_PrimTooLarge(xy.last<3>());
    // If the first triangle is left out, the second moves to the front, since the batch then grows
    // by 3 at most.
    if (!first) std::copy(v + 3, v + 6, v);
    g_batch.vertexCount += 3 * (first + second);
}

void Vertex_CommitQuad() {
    Split_BreakForDepthless();
    Quad_ExpandToTriangles();
    g_batch.vertexCount += 6;
}
