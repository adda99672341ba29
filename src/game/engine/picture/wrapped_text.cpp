/*
 * Splits a text into lines and draws them one below the other. Font_DrawWrapped asks nextLine for
 * one line at a time and moves on by the characters it consumed, which is at least one, so the
 * loop ends.
 */
#include "game/engine/picture/wrapped_text.h"

#include "game/engine/picture/font.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr char LineEnd = '\r';

struct Line {
    i32 shown, consumed;  // numbers of characters; consumed: with the space or line end behind the line
};

// The first character must not be a line end, since the search starts behind it; the caller
// handles empty lines itself.
Line nextLine(const char* text, i32 length, i32 maxWidth, i32 font) {
    i32 fitting = 0;  // length up to the end of the last word that fits
    for (i32 end = 1; end <= length; ++end) {
        const bool ends = end == length || text[end] == LineEnd;
        if (!ends && text[end] != ' ') continue;
        // A line must be narrower than maxWidth; an equal width already breaks it.
        if (Font_ShownWidth({text, std::size_t(end)}, font) >= maxWidth) break;
        fitting = end;
        if (ends) return {end, std::min(end + 1, length)};
    }
    // The character behind the last fitting word is a space here, and it is skipped.
    if (fitting) return {fitting, fitting + 1};
    // One character is taken even if it is too wide.
    i32 cut = 1;
    while (cut < length && text[cut] != ' ' && Font_ShownWidth({text, std::size_t(cut + 1)}, font) < maxWidth) ++cut;
    return {cut, cut};
}
}  // namespace

i32 Font_DrawWrapped(const char* text, u16 maxCharacters, i32 x, i32 y, i32 maxWidth, i32 font, u32 flags) {
    i32 left = std::min<i32>(i32(std::strlen(text)), maxCharacters), height = 0;
    while (left > 0) {
        const Line line = *text == LineEnd ? Line{0, 1} : nextLine(text, left, maxWidth, font);
        if (line.shown) Font_DrawString(text, line.shown, x, y + height, font, flags);
        height += Font_Metrics(font).lineHeight;
        text += line.consumed;
        left -= line.consumed;
    }
    return height;
}

i32 Font_DrawWrapped(const char* text, i32 x, i32 y, i32 maxWidth, i32 font, u32 flags) {
    constexpr u16 Whole = 0xFFFF;
    return Font_DrawWrapped(text, Whole, x, y, maxWidth, font, flags);
}
