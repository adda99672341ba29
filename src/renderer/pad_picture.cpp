/*
 * Paints the pad by laying round-ended lines over one another in list order and working out how
 * far each one covers every pixel, which gives smooth edges. The glow is computed from a formula
 * in the same manner. Both functions return finished pixels in memory and keep no state, so they
 * need no graphics context and no order of calls.
 */
#include "renderer/pad_picture.h"

#include <algorithm>
#include <cmath>

// A capsule: all points within `radius` of the line from a to b.
struct Part {
    // If a and b are the same point, the capsule is a disc.
    float ax, ay, bx, by, radius;
    u32 colour;  // 0xRRGGBB
};

constexpr u32 kBody = 0x2E3440, kEdge = 0x8A93A6, kKey = 0x4A5264, kDark = 0x1B1F27, kLight = 0xD8DEE9;
// Later entries are painted over earlier ones. The three outlines stand before the three fills,
// which are the same shapes with a radius smaller by 12; in another order, outlines would cut
// across the body where the grips join it. The circle symbol is a disc of radius 30 with a
// key-coloured disc of 20 on top.
static const Part parts[] = {
    // shoulder buttons
    {350, 70, 486, 70, 34, kKey},
    {1180, 70, 1316, 70, 34, kKey},
    // the body with its two grips
    {400, 380, 1270, 380, 262, kEdge},
    {330, 500, 230, 800, 132, kEdge},
    {1342, 500, 1442, 800, 132, kEdge},
    {400, 380, 1270, 380, 250, kBody},
    {330, 500, 230, 800, 120, kBody},
    {1342, 500, 1442, 800, 120, kBody},
    // direction buttons
    {418, 387, 418, 387, 150, kDark},
    {418, 312, 418, 461, 36, kKey},
    {342, 387, 494, 387, 36, kKey},
    // the four buttons on the right
    {1253, 387, 1253, 387, 184, kDark},
    {1253, 277, 1253, 277, 54, kKey},
    {1369, 387, 1369, 387, 54, kKey},
    {1253, 500, 1253, 500, 54, kKey},
    {1138, 387, 1138, 387, 54, kKey},
    // symbols: triangle, circle, cross, square
    {1253, 250, 1228, 296, 5, 0x5ADCAA},
    {1228, 296, 1278, 296, 5, 0x5ADCAA},
    {1278, 296, 1253, 250, 5, 0x5ADCAA},
    {1369, 387, 1369, 387, 30, 0xFF5A5A},
    {1369, 387, 1369, 387, 20, kKey},
    {1231, 478, 1275, 522, 5, 0x78AAFF},
    {1275, 478, 1231, 522, 5, 0x78AAFF},
    {1115, 364, 1161, 364, 5, 0xFF82D2},
    {1161, 364, 1161, 410, 5, 0xFF82D2},
    {1161, 410, 1115, 410, 5, 0xFF82D2},
    {1115, 410, 1115, 364, 5, 0xFF82D2},
    // select and start
    {718, 407, 766, 407, 18, kLight},
    {905, 408, 953, 408, 18, kLight},
    // sticks
    {623, 613, 623, 613, 108, kEdge},
    {623, 613, 623, 613, 98, kDark},
    {623, 613, 623, 613, 62, kKey},
    {1047, 613, 1047, 613, 108, kEdge},
    {1047, 613, 1047, 613, 98, kDark},
    {1047, 613, 1047, 613, 62, kKey},
};

static float distanceTo(const Part& p, float x, float y) {
    const float dx = p.bx - p.ax, dy = p.by - p.ay, length = dx * dx + dy * dy;
    // `length` is the squared length. t is the place of the nearest point on the line, 0 at a and
    // 1 at b. A disc has length 0, and dividing by it would give no number.
    const float t = length > 0 ? std::clamp(((x - p.ax) * dx + (y - p.ay) * dy) / length, 0.0f, 1.0f) : 0.0f;
    return std::hypot(x - p.ax - t * dx, y - p.ay - t * dy) - p.radius;
}

PadPicturePixels PadPicture_Draw() {
    constexpr float unit = 4;  // units of the coordinates in `parts` that make one pixel
    // Whole-number division makes this 418 by 235 pixels, so the last unit of the height is
    // dropped.
    PadPicturePixels picture = {kPadPictureWidth / 4, kPadPictureHeight / 4, {}};
    picture.rgba.resize(static_cast<std::size_t>(picture.width * picture.height) * 4);
    u8* pixel = picture.rgba.data();
    for (int row = 0; row < picture.height; ++row)
        for (int column = 0; column < picture.width; ++column, pixel += 4) {
            float rgb[3] = {}, alpha = 0;
            for (const Part& part : parts) {
                const float x = (static_cast<float>(column) + 0.5f) * unit, y = (static_cast<float>(row) + 0.5f) * unit;
                // The distance, negative inside the shape, is turned into pixels. A centre on the
                // edge is half covered; one that is 1 unit outside gets 0.5 - 0.25 = 0.25.
                const float cover = std::clamp(0.5f - distanceTo(part, x, y) / unit, 0.0f, 1.0f);
                if (cover <= 0) continue;
                // Lays the part over what is already there: a cover of 0.5 over an alpha of 0.5
                // gives 0.75. The colours aren't multiplied by alpha, hence the division; `sum`
                // can't be 0 because `cover` is above 0.
                const float sum = cover + alpha * (1 - cover);
                for (int i = 0; i < 3; ++i) rgb[i] = (static_cast<float>(part.colour >> (16 - 8 * i) & 255) * cover + rgb[i] * alpha * (1 - cover)) / sum;
                alpha = sum;
            }
            for (int i = 0; i < 3; ++i) pixel[i] = static_cast<u8>(rgb[i] + 0.5f);
            // Even fully covered pixels get only 235 of 255, so the frame shines through a little.
            pixel[3] = static_cast<u8>(alpha * 235 + 0.5f);
        }
    return picture;
}

std::array<u8, kGlowSize * kGlowSize * 4> PadPicture_DrawGlow() {
    std::array<u8, kGlowSize * kGlowSize * 4> glow;
    constexpr double radius = kGlowSize / 2;
    for (int i = 0; i < kGlowSize * kGlowSize; ++i) {
        const double x = (i % kGlowSize + 0.5 - radius) / radius, y = (i / kGlowSize + 0.5 - radius) / radius, d = x * x + y * y;
        // d is the squared distance from the centre, 1 at the rim. Opacity falls from nearly 220
        // in the middle to 99 at the rim, and is 0 in the corners beyond it.
        const u8 texel[4] = {255, 200, 40, static_cast<u8>(d <= 1 ? (0.45 + (1 - d) * 0.55) * 220 : 0)};
        std::copy_n(texel, 4, &glow[static_cast<std::size_t>(i) * 4]);
    }
    return glow;
}
