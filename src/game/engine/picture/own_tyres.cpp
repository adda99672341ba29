/*
 * Computes 17 pictures of a tyre turning from its tread to its side, and describes them as icons.
 * The pictures are uploaded once, on the first call of OwnTyres_Fill, while the icons are written
 * anew into the caller's structure on each call.
 */
#include "game/engine/picture/own_tyres.h"

#include "psx/gpu/draw_splits.h"
#include "psx/gpu/texture_page.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <vector>

namespace {
constexpr int Frames = int(std::size(OwnTyres{}.icons)), Page = 4, PageWidth = 64, Cell = 16, Across = PageWidth / Cell, Down = (Frames + Across - 1) / Across;

// A shade has five bits, so values above 31 would spill into the next channel. The top bit keeps
// even shade 0 different from a transparent 0.
constexpr u16 grey(u16 shade) { return u16(0x8000 | shade | shade << 5 | shade << 10); }

// turned: 0 shows the tread, 1 the whole side
u16 texelOf(float turned, int x, int y) {
    constexpr float Middle = (Cell - 1) / 2.f, High = 7.5f, Tread = 3.5f;
    // The half width grows from 3.5 to 7.5 as the tyre turns; frame 8 has turned 0.5 and gets 5.5.
    // The outline blends from a rectangle to a circle in the same measure.
    const float dx = (float(x) - Middle) / (Tread + (High - Tread) * turned), dy = (float(y) - Middle) / High, round = std::hypot(dx, dy);
    if (round * turned + std::max(std::abs(dx), std::abs(dy)) * (1 - turned) > 1) return 0;
    // The hub appears from frame 7 on, where turned is 7 / 16 = 0.4375.
    const bool isHub = turned > 0.4f && round < 0.5f;
    return isHub ? grey(24) : grey(y % 3 ? 7 : 4);
}

bool load() {
    std::vector<u16> texels(std::size_t(PageWidth) * Cell * Down);
    for (int frame = 0; frame < Frames; ++frame)
        for (int y = 0; y < Cell; ++y)
            for (int x = 0; x < Cell; ++x)
                texels[std::size_t((frame / Across * Cell + y) * PageWidth + frame % Across * Cell + x)] = texelOf(float(frame) / (Frames - 1), x, y);
    return Gpu_LoadExtraPicture({Page * PageWidth, 0, PageWidth, Cell * Down}, texels.data());
}
}  // namespace

void OwnTyres_Fill(OwnTyres& tyres) {
    [[maybe_unused]] static const bool isLoaded = load();
    constexpr u16 DirectTexels = 2 << 7, Word = u16(Page | TexturePageOpaque | DirectTexels | TexPage::SourceD << 14);
    for (int frame = 0; frame < Frames; ++frame) {
        const u8 left = u8(frame % Across * Cell), top = u8(frame / Across * Cell), right = u8(left + Cell - 1), bottom = u8(top + Cell - 1);
        tyres.icons[frame] = {"tyre", -1, {left, top, 0, right, top, Word, left, bottom, right, bottom}};
        // The list points into the same structure, so a copy of it would still refer to the
        // original's icons.
        tyres.list[frame] = &tyres.icons[frame];
    }
}
