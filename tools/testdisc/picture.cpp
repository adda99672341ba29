/*
 * Paints pictures in memory with float colours and turns them into 16-bit pixels, 32-bit words or
 * PNG files. Lines, discs, rectangles, letters and copied pictures all go through `set`, which
 * clips at the edges, while `at` doesn't check its position. Alpha decides between painted and
 * transparent at 0.5, and the special value `NeverBlends` lasts until `Colour_Pixel` reads it. The
 * noise functions depend only on their arguments, so the same seed gives the same texture again.
 */
#include "picture.h"
#include "font.h"
#include "png_writer.h"
#include <algorithm>
#include <cmath>
#include <fstream>
#include <stdexcept>
#include <string>

// Alpha is taken from `from` and isn't mixed.
Colour mix(const Colour& from, const Colour& to, float share) {
    return {from.r + (to.r - from.r) * share, from.g + (to.g - from.g) * share, from.b + (to.b - from.b) * share, from.a};
}

u32 Colour_Word(const Colour& colour) {
    // The clamp also turns `NeverBlends` into 255, so a colour word can't tell it from plain
    // solid.
    const auto byte = [](float v) { return u32(std::clamp(v, 0.f, 1.f) * 255 + 0.5f); };
    return byte(colour.r) | byte(colour.g) << 8 | byte(colour.b) << 16 | byte(colour.a) << 24;
}

u16 Colour_Pixel(const Colour& colour) {
    const u32 word = Colour_Word(colour);
    // Keeps the upper five bits of each channel, red lowest: 255 becomes 31, and 7 becomes 0.
    const u16 pixel = u16((word >> 3 & 31) | (word >> 11 & 31) << 5 | (word >> 19 & 31) << 10);
    // A black pixel gets the solid bit even with `NeverBlends`, because 0 would make it
    // transparent.
    return colour.a < 0.5f ? 0 : colour.a == NeverBlends && pixel ? pixel : u16(SolidPixel | pixel);
}

Picture::Picture(int w, int h, const std::function<Colour(int x, int y)>& paint) : Picture(w, h) {
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) at(x, y) = paint(x, y);
}

void Picture::set(int x, int y, const Colour& colour) {
    if (x >= 0 && y >= 0 && x < width && y < height) at(x, y) = colour;
}

void Picture::draw(const Picture& other, int x, int y, int scale) {
    // Goes over the enlarged size and divides back, so each source texel fills a square of `scale`
    // by `scale`. Transparent texels leave what is below them.
    for (int j = 0; j < other.height * scale; ++j)
        for (int i = 0; i < other.width * scale; ++i)
            if (const Colour& c = other.at(i / scale, j / scale); c.a >= 0.5f) set(x + i, y + j, c);
}

void Picture::rect(int x, int y, int w, int h, const Colour& colour) {
    for (int j = 0; j < h; ++j)
        for (int i = 0; i < w; ++i) set(x + i, y + j, colour);
}

// A line without length has round ends only, which makes a disc.
void Picture::disc(float x, float y, float radius, const Colour& colour) { line(x, y, x, y, radius * 2, colour); }

void Picture::line(float x0, float y0, float x1, float y1, float thickness, const Colour& colour) {
    // The lower limit keeps the division for `t` from being 0 / 0 when both ends are the same
    // point.
    const float dx = x1 - x0, dy = y1 - y0, length = std::max(dx * dx + dy * dy, 1e-6f), r = thickness / 2;
    const int left = int(std::min(x0, x1) - r), right = int(std::max(x0, x1) + r) + 1, top = int(std::min(y0, y1) - r), bottom = int(std::max(y0, y1) + r) + 1;
    for (int y = top; y <= bottom; ++y)
        for (int x = left; x <= right; ++x) {
            // The nearest point of the line, as a share of its length. The clamp to the ends is
            // what rounds them.
            const float t = std::clamp(((float(x) - x0) * dx + (float(y) - y0) * dy) / length, 0.f, 1.f);
            const float ox = x0 + dx * t - float(x), oy = y0 + dy * t - float(y);
            if (ox * ox + oy * oy <= r * r) set(x, y, colour);
        }
}

void Picture::text(std::string_view letters, int x, int y, const Colour& colour) {
    for (char letter : letters) {
        for (int j = 0; j < FontHeight; ++j)
            for (int i = 0; i < FontWidth; ++i)
                if (Font_Dot(letter, i, j)) set(x + i, y + j, colour);
        x += FontWidth + 1;
    }
}

Picture Picture::neverBlended() const {
    Picture out = *this;
    for (Colour& colour : out.texels)
        if (colour.a >= 0.5f) colour.a = NeverBlends;
    return out;
}

Picture Picture::outlined(const Colour& colour) const {
    Picture out = *this;
    // Tests the original, not `out`; otherwise new outline texels would count as drawn and the
    // line would spread. The picture doesn't grow, so shapes at its edge get no outline there.
    const auto drawn = [this](int x, int y) { return x >= 0 && y >= 0 && x < width && y < height && at(x, y).a >= 0.5f; };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (!drawn(x, y) && (drawn(x - 1, y) || drawn(x + 1, y) || drawn(x, y - 1) || drawn(x, y + 1))) out.at(x, y) = colour;
    return out;
}

// The rectangle must lie inside the picture.
Picture Picture::part(int x, int y, int w, int h) const {
    return {w, h, [&](int i, int j) { return at(x + i, y + j); }};
}

Picture Picture::shrunk(int stepX, int stepY) const {
    // Columns and rows left over after the last whole block are dropped.
    return {width / stepX, height / stepY, [&](int i, int j) {
                Colour sum{0, 0, 0, 0};
                for (int b = 0; b < stepY; ++b)
                    for (int a = 0; a < stepX; ++a)
                        if (const Colour& c = at(i * stepX + a, j * stepY + b); c.a > 0) sum = {sum.r + c.r, sum.g + c.g, sum.b + c.b, sum.a + 1};
                // `sum.a` counts painted texels. In a block of 2 x 2, one gives 2 < 4 and so
                // see-through, while two give their mean. An empty block returns before the
                // division by zero.
                return sum.a * 2 < float(stepX * stepY) ? SeeThrough : Colour{sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, 1};
            }};
}

void Picture_Write(const Picture& picture, const char* path) {
    std::vector<u32> words;
    words.reserve(picture.texels.size());
    for (const Colour& c : picture.texels) words.push_back(Colour_Word(c));
    const std::vector<u8> png = Png_Encode(words, u32(picture.width), u32(picture.height));
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
    // Also catches a file that couldn't be opened, since the stream has failed by then.
    if (!file.flush()) throw std::runtime_error(std::string("cannot write ") + path);
}

u32 Noise_Hash(u32 a, u32 b, u32 seed) {
    u32 h = a * 0x9E3779B1u ^ b * 0x85EBCA77u ^ seed * 0xC2B2AE3Du;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    h = (h ^ h >> 12) * 0x297A2D39u;
    return h ^ h >> 15;
}

float Noise_At(int x, int y, int cell, int size, u32 seed) {
    const int cells = size / cell;
    // The remainder makes the noise repeat: with `size` 64 and `cell` 16, corner 4 is corner 0
    // again. The shift leaves 24 bits, which a float holds exactly, so the result stays below 1.
    const auto corner = [&](int i, int j) { return float(Noise_Hash(u32(i % cells), u32(j % cells), seed) >> 8) / float(1 << 24); };
    const auto soften = [](float t) { return t * t * (3 - 2 * t); };
    const int i = x / cell, j = y / cell;
    const float u = soften(float(x % cell) / float(cell)), v = soften(float(y % cell) / float(cell));
    const float top = corner(i, j) + (corner(i + 1, j) - corner(i, j)) * u, low = corner(i, j + 1) + (corner(i + 1, j + 1) - corner(i, j + 1)) * u;
    return top + (low - top) * v;
}

float Noise_Layers(int x, int y, int cell, int size, u32 seed) {
    // The shares add up to 1, which keeps the sum in the range of `Noise_At`. A cell of 16 gives
    // grains of 16, 8 and 4, and the lower limit of 1 avoids a division by zero.
    return Noise_At(x, y, cell, size, seed) * 0.5f + Noise_At(x, y, std::max(cell / 2, 1), size, seed + 1) * 0.3f +
           Noise_At(x, y, std::max(cell / 4, 1), size, seed + 2) * 0.2f;
}
