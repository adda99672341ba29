/*
 * Places scrolling credit lines by a position the caller supplies, and fades captions in and out
 * by frame number. Both work out a brightness share from 0 to 256 and pass it to fadedColour. That
 * keeps its result in one shared colour slot, so a returned Scratch index stands for the latest
 * faded colour.
 */
#include "game/engine/picture/credits_text.h"
#include "core/text.h"

#include "core/ids/icon.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/wrapped_text.h"

#include <algorithm>
#include <cstring>

using namespace ids;

namespace {
constexpr i32 LineHeight = 20, Bottom = 216, Gone = -20, Middle = 256, Full = 256;
constexpr u32 MostColour = 49;

u32 faded(u32 rgb, i32 share) {
    u32 out = 0;
    // Channels are scaled one by one, so none spills into its neighbour: 0x80 at share 128 becomes
    // 0x80 * 128 / 256 = 0x40.
    for (int shift = 0; shift < 24; shift += 8) out |= (rgb >> shift & 0xFF) * u32(share) / Full << shift;
    return out;
}

// Below full brightness, the darkened colour is stored as TextColour::Scratch.
u32 fadedColour(u32 colour, i32 share) {
    if (share >= Full) return colour;
    IconColours& scratch = Font_Colours(TextColour::Scratch);
    const IconColours& wanted = Font_Colours(colour);
    for (int i = 0; i < 4; ++i) scratch.corner[i] = faded(wanted.corner[i], share);
    return TextColour::Scratch;
}

// Above captions, a line fades in between y 156 and 130; y 143 gives 13 * 256 / 26 = 128. Lines
// fade out between 44 and 24.
i32 shareAt(i32 y, bool aboveCaptions) {  // 0 invisible, 256 full brightness
    constexpr i32 InBelow = 130, BelowDepth = 26, OutAbove = 44, AboveDepth = 20;
    const i32 below = aboveCaptions ? (InBelow + BelowDepth - y) * Full / BelowDepth : Full;
    return std::clamp(std::min(below, (y - OutAbove + AboveDepth) * Full / AboveDepth), 0, Full);
}

}  // namespace

bool Credits_DrawText(const char* text, i32 position, bool aboveCaptions) {
    u32 colour = TextColour::Orange;
    i32 y = Bottom - position;
    for (; *text; y += LineHeight) {
        if (text[0] == '~' && Str_IsDigit(text[1]) && Str_IsDigit(text[2])) {
            colour = std::min(u32((text[1] - '0') * 10 + text[2] - '0'), MostColour);
            text += 3;
        }
        const char* const end = std::strchr(text, '\n');
        const i32 length = end ? i32(end - text) : i32(std::strlen(text)), share = shareAt(y, aboveCaptions);
        // A line that is empty or invisible is skipped here but still takes up its LineHeight.
        if (y > Gone && y < Bottom && length && share > 0)
            Font_DrawString(text, length, Middle, y, Font::Credits, TextColour::AlignCentre | fadedColour(colour, share));
        text += length + (end ? 1 : 0);
    }
    return y > Gone;
}

// If the last line ends with '\n', this is the first position at which Credits_DrawText returns
// false: three lines give 216 + 20 + 60 = 296.
i32 Credits_TextFrames(const char* text) { return Bottom - Gone + LineHeight * i32(std::count(text, text + std::strlen(text), '\n')); }

void Credits_DrawCaption(const char* text, i32 frame) {
    constexpr i32 Shown = 200, Fading = 20, Line = 175, Width = 460;
    // Frame 10 gives 10 * 256 / 20 = 128; frames 20 to 180 are at full brightness.
    const i32 share = std::clamp(std::min(frame, Shown - frame) * Full / Fading, 0, Full);
    if (share > 0) Font_DrawWrapped(text, Middle, Line, Width, Font::Credits, TextColour::AlignCentre | fadedColour(TextColour::White, share));
}
