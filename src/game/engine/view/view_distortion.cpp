/*
 * Covers a view with a wobbling, enlarged copy of the last picture, or with a flat layer that is
 * added to the new one. The copy is made of textured quads, cut so that each stays within one
 * texture page. A bit for each view in the display buffer's `distortionMask` carries the state
 * from one frame to the next: the present call sets it in the buffer being built, and the next
 * frame reads it from the other buffer.
 */
#include "game/engine/view/view_distortion.h"

#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_state.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/view_layer.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr i32 PageColumns = 64, PageSize = 256;  // a texture page begins every 64 columns and every 256 lines

// At x = 100 the page begins at column 64, so the piece starts 36 points into it and has 220 left
// before the texture coordinate passes 255.
i32 pieceWidth(i32 x) { return PageSize - x % PageColumns; }
i32 pieceHeight(i32 y) { return PageSize - y % PageSize; }

struct Span {  // one axis of a piece of the picture: `length` points from `source` on are stretched to the points `from` to `to`
    i32 source, length, from, to;
};
// Both ends are computed from the whole size, not by adding up rounded lengths, so a piece begins
// exactly where the one before ended. With 500 points stretched to 512, a piece from 220 to 440
// covers 225 to 450.
template <class Length> Span nextSpan(i32 done, i32 source, i32 size, i32 target, i32 targetSize, Length&& most) {
    const i32 length = std::min(most(source + done), size - done);
    return {source + done, length, target + done * targetSize / size, target + (done + length) * targetSize / size};
}

void addCopy(PrimArena& arena, u32* entry, const Span& x, const Span& y) {
    // The last picture's pixels are marked, so this copy is translucent and mixes with the new picture.
    constexpr u32 TrueColour = 2 << 7, Unshaded = 1, Translucent = 2;
    const u32 page = u32(x.source / PageColumns) | u32(y.source / PageSize) << 4 | TrueColour;
    // Texture coordinates have 8 bits. A piece that reaches the page's end would give 256, which
    // would spill into the next field, so it is cut to 255.
    const auto last = [](i32 value) { return u32(std::min(value, PageSize - 1)); };
    const u32 u0 = u32(x.source % PageColumns), u1 = last(i32(u0) + x.length), v0 = u32(y.source % PageSize), v1 = last(i32(v0) + y.length);
    const auto at = [](i32 px, i32 py) { return u32(u16(px)) | u32(u16(py)) << 16; };
    Packet_Add(arena, entry, (PolyCode::FT4 | Translucent | Unshaded) << 24, at(x.from, y.from), u0 | v0 << 8, at(x.to, y.from), u1 | v0 << 8 | page << 16,
               at(x.from, y.to), u0 | v1 << 8, at(x.to, y.to), u1 | v1 << 8);
}

void addStretchedCopy(PrimArena& arena, u32* entry, const ScreenRect& source, const ScreenRect& target) {
    constexpr int Words = 9;
    for (i32 down = 0; down < source.height;) {
        const Span y = nextSpan(down, source.y, source.height, target.y, target.height, pieceHeight);
        // When the arena is full, this loop ends at once but the outer one still moves down, so
        // the function returns with part of the copy missing.
        for (i32 along = 0; along < source.width && Packet_HasSpace(arena, Words);) {
            const Span x = nextSpan(along, source.x, source.width, target.x, target.width, pieceWidth);
            addCopy(arena, entry, x, y);
            along += x.length;
        }
        down += y.length;
    }
}

ScreenRect wobbled(const GameState& game, const CameraView& view, i32 amount) {
    // Views with an odd number swing the other way, and each view has its own offset, so that
    // shared screens don't move in step.
    const i32 phase = (game.frameCount + (view.number << fps60Mode)) * (view.number & 1 ? -1 : 1);
    const i32 swing = (std::abs(Math_Sin(perFrame(100) * phase)) >> 2) + 1024;
    // With an amount of 2048 and a swing of 2048 the strength is 1024, which makes dx 4 and dy 3.
    // From 4096 on, the amount has no further influence.
    const i32 strength = amount < 4096 ? amount * swing >> 12 : swing;
    const i32 dx = (9 * strength >> 12) + 2, dy = (6 * strength >> 12) + 2;
    const i16* const origin = game.displayBuffers[!game.buildIndex].draw.offset;
    // The source is smaller than the view by dx and dy on each side; stretching it to the full
    // view makes the wobble without reading beyond the view's edges.
    return {i16(view.x + origin[0] + dx), i16(view.y + origin[1] + dy), i16(view.width - 2 * dx), i16(view.height - 2 * dy)};
}
}  // namespace

void View_SetDistortion(const CameraView& view, i32 amount) {
    GameState& game = Game();
    DisplayBuffer& buffer = *game.drawBuffer;
    const u8 bit = u8(1u << view.number);
    // Adding black leaves the colours as they are but marks the pixels, which the copy in the next
    // frame needs.
    if (amount > 0 && (game.displayBuffers[!game.buildIndex].distortionMask & bit))
        addStretchedCopy(buffer.primitives, game.swapchainOt[game.buildIndex], wobbled(game, view, amount), {view.x, view.y, view.width, view.height});
    else
        View_AddLayer(game, view, LayerBlend::Add, amount < 0 ? 0xFFFFFF : 0);
    buffer.distortionMask |= bit;
}
