/*
 * Loads saved pictures and works out figures from their colour bytes. The functions accept only
 * formats of three bytes a pixel. Two of them go through an area with `eachRow`, which hides the
 * row padding; `Shot_Shrink` averages whole squares of pixels instead.
 */
#include "tests/support/shots.h"

#include <SDL3/SDL_surface.h>
#include <cmath>
#include <cstdio>
#include <limits>
#include <memory>

namespace {
constexpr double Missing = std::numeric_limits<double>::quiet_NaN();
using Shot = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

Shot load(const PlayFolder& play, int frame) {
    char name[32];
    // Frame 42 is read from "shots/f000042.bmp". If it can't be loaded, the pointer is null, which
    // each caller checks.
    std::snprintf(name, sizeof name, "shots/f%06d.bmp", frame);
    return {SDL_LoadBMP((play / name).c_str()), SDL_DestroySurface};
}

// Calls `row` for each row of the area, with the row's colour bytes, their offset in the picture, and their number.
template <class Row> void eachRow(const SDL_Surface& shot, const ShotArea& area, const Row& row) {
    // The right and bottom edges are exclusive. With a width of 320, 0.25 to 0.5 covers the
    // columns 80 to 159, which are 240 bytes.
    const int left = int(area.left * shot.w), right = int(area.right * shot.w);
    for (int y = int(area.top * shot.h); y < int(area.bottom * shot.h); ++y) {
        // Rows may be padded, so a row's start comes from `pitch` and not from three times the
        // width.
        const int start = y * shot.pitch + 3 * left;
        row(static_cast<const unsigned char*>(shot.pixels) + start, start, 3 * (right - left));
    }
}
}  // namespace

double Shot_Difference(const PlayFolder& play, int frame, const PlayFolder& otherPlay, int otherFrame, ShotArea area) {
    const Shot a = load(play, frame), b = load(otherPlay, otherFrame);
    // Row offsets of `a` are used in `b` too, so size and format must be the same.
    if (!a || !b || a->w != b->w || a->h != b->h || a->format != b->format || SDL_BYTESPERPIXEL(a->format) != 3) return Missing;
    double sum = 0, count = 0;
    eachRow(*a, area, [&](const unsigned char* bytes, int start, int length) {
        const unsigned char* const others = static_cast<const unsigned char*>(b->pixels) + start;
        for (int i = 0; i < length; ++i) sum += std::abs(bytes[i] - others[i]);
        count += length;
    });
    // An area without pixels gives 0 / 0, which is NaN as well.
    return sum / count;
}

double Shot_Variety(const PlayFolder& play, int frame, ShotArea area) {
    const Shot shot = load(play, frame);
    if (!shot || SDL_BYTESPERPIXEL(shot->format) != 3) return 0;
    // Needs two passes, because the mean of each channel must be known before the distances from
    // it. An area that is half black and half white has a mean of 127.5, and each byte is 127.5
    // away from it, so the result is 127.5.
    double sum[3] = {}, count = 0, apart = 0;
    eachRow(*shot, area, [&](const unsigned char* bytes, int, int length) {
        for (int i = 0; i < length; ++i) sum[i % 3] += bytes[i];
        // Counts pixels, so `sum / count` is a channel's mean; the last division needs bytes,
        // hence `3 * count`.
        count += length / 3.0;
    });
    eachRow(*shot, area, [&](const unsigned char* bytes, int, int length) {
        for (int i = 0; i < length; ++i) apart += std::abs(bytes[i] - sum[i % 3] / count);
    });
    return apart / (3 * count);
}

SmallShot Shot_Shrink(const PlayFolder& play, int frame, int times) {
    const Shot shot = load(play, frame);
    if (!shot || SDL_BYTESPERPIXEL(shot->format) != 3) return {};
    // Pixels left over at the right and bottom are dropped: 321 pixels shrunk 2 times give 160
    // texels. `times` must be at least 1.
    SmallShot out{shot->w / times, shot->h / times, {}};
    const bool isBlueFirst = shot->format == SDL_PIXELFORMAT_BGR24;
    for (int y = 0; y < out.height; ++y)
        for (int x = 0; x < out.width; ++x) {
            unsigned sum[3] = {};
            for (int row = 0; row < times; ++row) {
                const auto* const bytes = static_cast<const unsigned char*>(shot->pixels) + (y * times + row) * shot->pitch + 3 * x * times;
                for (int i = 0; i < 3 * times; ++i) sum[i % 3] += bytes[i];
            }
            // Colour 0 is red in either byte order, so a red pixel becomes 0xFF0000FF.
            const auto mean = [&](int colour) { return sum[isBlueFirst ? 2 - colour : colour] / unsigned(times * times); };
            out.texels.push_back(0xFF000000u | mean(2) << 16 | mean(1) << 8 | mean(0));
        }
    return out;
}
