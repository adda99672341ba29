/*
 * Draws shapes, scaled images and text into the pixels of `g_canvas`, which lie over the game's
 * picture. Lines, frames and discs are built from `Overlay_FillRect`, glyphs go through
 * `Overlay_BlitImage`, and these two do the clipping and set `isFresh`. New pixels replace old
 * ones without blending, so whatever is drawn later lies on top.
 */
#include "renderer/canvas.h"

#include "core/utf8.h"

#include <algorithm>
#include <cstring>
#include <string>

OverlayCanvas g_canvas;

// Sets `isFresh` as well, because the cleared pixels differ from those shown before.
void Canvas_Show(bool (*mayStay)()) {
    std::memset(g_canvas.pixels, 0, sizeof g_canvas.pixels);
    g_canvas.shown = g_canvas.isFresh = true;
    g_canvas.mayStay = mayStay;
}

void Canvas_Hide() {
    g_canvas.shown = false;
    g_canvas.mayStay = nullptr;
}

void Overlay_FillRect(int x, int y, int width, int height, u32 colour) {
    const int left = std::max(x, 0), right = std::min(x + width, kCanvasWidth), bottom = std::min(y + height, kCanvasHeight);
    // A negative count must not reach `std::fill_n`; rows need no such test, as the loop then
    // doesn't run.
    if (left >= right) return;
    g_canvas.isFresh = true;
    for (int row = std::max(y, 0); row < bottom; ++row) std::fill_n(&g_canvas.pixels[row * kCanvasWidth + left], right - left, colour);
}

// Bresenham's method with a square brush; `dy` is kept negative, so one error value serves both
// axes. From (0, 0) to (3, 1) it visits (0, 0), (1, 0), (2, 1) and (3, 1).
void Overlay_DrawLine(int x0, int y0, int x1, int y1, u32 colour, int size) {
    const int dx = std::abs(x1 - x0), dy = -std::abs(y1 - y0), stepX = x0 < x1 ? 1 : -1, stepY = y0 < y1 ? 1 : -1;
    for (int error = dx + dy;;) {
        Overlay_FillRect(x0 - size / 2, y0 - size / 2, size, size, colour);
        if (x0 == x1 && y0 == y1) return;
        const int twice = 2 * error;
        if (twice >= dy) {
            error += dy;
            x0 += stepX;
        }
        if (twice <= dx) {
            error += dx;
            y0 += stepY;
        }
    }
}

void Overlay_DrawRectFrame(int x, int y, int width, int height, u32 colour, int thickness) {
    Overlay_FillRect(x, y, width, thickness, colour);
    Overlay_FillRect(x, y + height - thickness, width, thickness, colour);
    Overlay_FillRect(x, y, thickness, height, colour);
    Overlay_FillRect(x + width - thickness, y, thickness, height, colour);
}

void Overlay_DrawDisc(int centreX, int centreY, int radius, u32 colour, int thickness) {
    // Squared distances spare a root: radius 6 with thickness 2 keeps the points whose squared
    // distance is 16 to 36.
    const int inner = thickness > 0 ? (radius - thickness) * (radius - thickness) : 0;
    for (int dy = -radius; dy <= radius; ++dy)
        for (int dx = -radius; dx <= radius; ++dx)
            if (const int d = dx * dx + dy * dy; d <= radius * radius && d >= inner) Overlay_FillRect(centreX + dx, centreY + dy, 1, 1, colour);
}

// Multiplies each colour channel and keeps the pixel's own alpha: 200 tinted by 128 gives 200 *
// 128 / 255 = 100. A tint of 0 gives black, which `Overlay_DrawText` uses for shadows.
static u32 tinted(u32 pixel, u32 tint) {
    u32 out = pixel & 0xFF000000u;
    for (int shift = 0; shift < 24; shift += 8) out |= (pixel >> shift & 255) * (tint >> shift & 255) / 255 << shift;
    return out;
}

void Overlay_BlitImage(const u32* pixels, int width, int height, int x, int y, int outWidth, int outHeight, u32 tint) {
    if (!pixels || width < 1 || height < 1) return;
    g_canvas.isFresh = true;
    // The loops run over output pixels and skip those outside the canvas: at x = -3 the first
    // column is 3. An output size of 0 leaves both loops empty, so nothing is divided by 0.
    const int left = std::max(-x, 0), right = std::min(outWidth, kCanvasWidth - x), bottom = std::min(outHeight, kCanvasHeight - y);
    for (int row = std::max(-y, 0); row < bottom; ++row) {
        // The division has to come before `* width`, so that the pointer lands on the start of a
        // row: for 8 rows drawn as 20, output row 5 reads row 5 * 8 / 20 = 2.
        const u32* source = pixels + static_cast<std::ptrdiff_t>(row) * height / outHeight * width;
        u32* out = &g_canvas.pixels[(y + row) * kCanvasWidth + x];
        // Pixels with alpha 0 leave the canvas as it is.
        for (int column = left; column < right; ++column)
            if (const u32 pixel = source[column * width / outWidth]; pixel >> 24) out[column] = tinted(pixel, tint);
    }
}

void Overlay_DrawStatusMark(int x, int y, int kind) {
    constexpr u32 green = 0xFF79F653, white = 0xFFF5F5F5, grey = 0xFF938C84;
    if (kind == 2) {
        Overlay_DrawLine(x, y + 7, x + 6, y + 13, green, 4);
        Overlay_DrawLine(x + 6, y + 13, x + 18, y, green, 4);
    } else if (kind == 1) {
        Overlay_DrawDisc(x + 8, y + 6, 6, white, 2);
    } else {
        Overlay_DrawLine(x, y + 6, x + 14, y + 6, grey, 3);
    }
}

static bool isButton(char c) { return c == '*' || c == '@' || c == '[' || c == '^'; }
static bool isButtonAt(const char* text, int i) {  // the characters * @ [ ^ are drawn as buttons of the pad where they stand alone
    // "Press * now" shows a button, "a*b" the plain character. The order of the tests keeps
    // `text[i - 1]` from being read at the start.
    return isButton(text[i]) && (i == 0 || text[i - 1] == ' ') && (text[i + 1] == ' ' || !text[i + 1]);
}

// Measuring and drawing both use this width, so they agree. Glyphs get three quarters of their
// natural width plus a gap: at size 16, a glyph of 10 x 16 takes 16 * 10 * 3 / 64 + 1 = 8 pixels.
static int advanceOf(const char* text, int i, int size) {
    if (isButtonAt(text, i)) return size + 3;
    const CanvasGlyph& glyph = CanvasFont_Glyph(static_cast<u8>(text[i]), size);
    if (text[i] == ' ' || !glyph.pixels) return size / 3 + 1;
    return size * glyph.width * 3 / ((glyph.height ? glyph.height : size) * 4) + 1;
}

static int widthOf(const char* text, int size) {
    int width = 0;
    for (int i = 0; text[i]; ++i) width += advanceOf(text, i, size);
    return width;
}

// `text` needn't end in a zero within `length` bytes. It is converted as in `Overlay_DrawText`, so
// that the width fits what is drawn there.
int Overlay_TextWidth(const char* text, int length, int size) { return widthOf(Utf8_ToAscii({text, strnlen(text, std::size_t(length))}).c_str(), size); }

static void drawButton(char button, int x, int y, int size) {
    // At size 16 the disc has radius 9 and is 19 pixels wide, the `size + 3` that `advanceOf`
    // reserves; the symbol reaches 4 pixels from the centre.
    const int t = (size + 2) / 2, centreX = x + t, centreY = y + t - 1, w = (size + 2) / 4, line = size + 2 >= 20 ? 3 : 2;
    Overlay_DrawDisc(centreX + 1, centreY + 1, t, 0xFF000000, 0);
    Overlay_DrawDisc(centreX, centreY, t, 0xFF302828, 0);
    Overlay_DrawDisc(centreX, centreY, t, 0xFFD2C8C8, 1);
    const int left = centreX - w, right = centreX + w, top = centreY - w, bottom = centreY + w;
    constexpr u32 cross = 0xFFFFAA78, circle = 0xFF5A5AFF, square = 0xFFD282FF, triangle = 0xFFAADC5A;
    if (button == '*') {
        Overlay_DrawLine(left, top, right, bottom, cross, line);
        Overlay_DrawLine(left, bottom, right, top, cross, line);
    } else if (button == '@') {
        Overlay_DrawDisc(centreX, centreY, w, circle, line);
    } else if (button == '[') {
        Overlay_DrawRectFrame(left, top, 2 * w + 1, 2 * w + 1, square, line);
    } else {
        const int base = centreY + 7 * w / 10;
        Overlay_DrawLine(centreX, top, right, base, triangle, line);
        Overlay_DrawLine(right, base, left, base, triangle, line);
        Overlay_DrawLine(left, base, centreX, top, triangle, line);
    }
}

void Overlay_DrawText(const char* utf8, int x, int y, int size, u32 colour, int maxWidth) {
    const std::string plain = Utf8_ToAscii(utf8);
    const char* const text = plain.c_str();
    if (const int width = widthOf(text, size); width > maxWidth) size = size * maxWidth / width;
    while (size > 1 && widthOf(text, size) > maxWidth) --size;  // rounding can leave the text too wide
    const int end = x + maxWidth;
    for (int i = 0; text[i]; ++i) {
        const int advance = advanceOf(text, i, size);
        // Each character takes at least 1 pixel at the smallest size too, so a long text can still
        // be too wide; its end is left out.
        if (x + advance > end) return;
        if (isButtonAt(text, i)) {
            drawButton(text[i], x, y, size);
        } else if (text[i] != ' ') {
            const CanvasGlyph& glyph = CanvasFont_Glyph(static_cast<u8>(text[i]), size);
            // The shadow goes first, or it would cover the letter.
            Overlay_BlitImage(glyph.pixels, glyph.width, glyph.height, x + 2, y + 2, advance, size, 0);
            Overlay_BlitImage(glyph.pixels, glyph.width, glyph.height, x, y, advance, size, colour);
        }
        x += advance;
    }
}
