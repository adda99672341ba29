/*
 * Measures, shortens and draws texts one character at a time. Measuring and drawing both step by
 * advanceOf, so alignment and fitting agree with what is drawn. Pictures come from the disc's
 * glyph table first, and from OwnFont_Glyph where that has none. Font_MeasureText works in
 * unscaled units, while Font_ShownWidth and the drawing code apply the widescreen scale. Letters
 * go to the ordering table place in Game().textOtEntry, which one overload of Font_DrawString
 * swaps for the length of a call.
 */
#include "game/engine/picture/font.h"

#include "core/dev_switches.h"
#include "core/ids/icon.h"
#include "core/log.h"
#include "core/table.h"
#include "game/engine/formats/glyph_search.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/model_table.h"
#include "game/engine/picture/own_font.h"
#include "game/engine/picture/text_edges.h"
#include "psx/gpu/widescreen.h"

#include <algorithm>
#include <cstring>
#include <set>

using ids::TextColour::AlignCentre, ids::TextColour::AlignRight;

namespace {
constexpr i32 FullScale = 4096;
// Indexed by font number. Entry 0 has no advance, so texts in it measure 0; Font_Metrics also
// returns it for numbers out of range.
constexpr auto Fonts = Table_Of<FontMetrics>({{0, 0, 0, 0, 0, FullScale, 0, 0, ids::IconGroup::FontSmall},
                                              {17, 11, 17, 16, 3, 6144, 0, -5, ids::IconGroup::FontBig},
                                              {13, 7, 8, 2, 0, FullScale, 0, -3, ids::IconGroup::FontSmall},
                                              {14, 11, 17, 0, 0, FullScale, 0, -4, ids::IconGroup::FontCredits}});

// Colours of a letter: `rgb` at the top, darker at the bottom.
constexpr IconColours shaded(u32 rgb) {
    // Half plus an eighth of each channel, so 0xF0 becomes 0x78 + 0x1E = 0x96. The masks remove
    // bits that the shifts push in from the neighbouring channel.
    const u32 dark = (rgb >> 1 & 0x7F7F7F) + (rgb >> 3 & 0x1F1F1F);
    return {{rgb, rgb, dark, dark}};
}
// Not constant, because Font_Colours hands out writable entries and the credits overwrite
// TextColour::Scratch.
IconColours s_colours[32] = {shaded(0x1880F0), shaded(0xF0C060), shaded(0x40D0F0), shaded(0x2020E0), shaded(0xF0F0F0),
                             // colours of characters, some with a second use: TextColour::Gold and Sapphire, and FeedColour for kinds of items
                             shaded(0xF09868), shaded(0x7280FA), shaded(0x30C0F0), shaded(0xD060F0), shaded(0xF898B0), shaded(0x60E060), shaded(0xEEEE20),
                             shaded(0xC0C040), shaded(0x7090A0), shaded(0x20C8F8), shaded(0x50A0D0), shaded(0x90E0A0), shaded(0xF06020), shaded(0x8080F0),
                             shaded(0xB0B060), shaded(0xA04080), shaded(0x000000), shaded(0xE0E0C0), shaded(0x808080),  // the last three: black, platinum, grey
                             shaded(0xF08040), shaded(0x3030F0), shaded(0x30D0F0), shaded(0x40D040),                    // colours of players 1 to 4
                             shaded(0xF0F0F0), shaded(0x60F0F0), shaded(0x509090), shaded(0xF0F0F0)};

bool isNarrow(char c) { return c == '.' || c == ':'; }
bool isButton(char c) { return c == '*' || c == '@' || c == '[' || c == '^'; }
bool isAccent(char c) { return c == 1 || c == 2; }

i32 advanceOf(char c, const FontMetrics& font) {
    // An accent takes no width, so the letter after it lands in the same place, underneath the
    // accent.
    if (isAccent(c)) return 0;
    return isNarrow(c) ? font.narrowAdvance : font.advance + (isButton(c) ? font.buttonExtra : 0);
}

// The character is unsigned so that bytes above 127 fail the range check instead of turning
// negative. Accent codes 1 and 2 select icons 0 and 1 of their group. For the rest, the group's
// distance from FontBig is the index into g_glyphs, so the font groups have to keep their order.
const IconEntry* findGlyph(u8 character, int group) {
    const bool big = group != ids::IconGroup::FontSmall;
    if (isAccent(char(character))) return Icon_At(group == ids::IconGroup::FontBig ? ids::IconGroup::AccentsBig : ids::IconGroup::AccentsOther, character - 1);
    if (character <= ' ' || character > '~') return nullptr;
    const int font = group - ids::IconGroup::FontBig;
    const u8 number = g_glyphs.icon[font][character];
    const IconEntry* const icon = number == GlyphTable::None ? nullptr : Icon_At(g_glyphs.group[font], number);
    // Recurses at most once, as a capital no longer meets this condition. A letter missing in both
    // cases ends at OwnFont_Glyph.
    if (!icon && character >= 'a' && character <= 'z') return findGlyph(u8(character - 'a' + 'A'), group);  // some fonts have only capitals
    return icon ? icon : OwnFont_Glyph(character, big);
}

void drawCharacter(char c, i32 x, i32 y, const FontMetrics& font, u32 colour) {
    i32 scale = FullScale;
    if (isButton(c)) {
        // Buttons ignore the colour of the text around them. In font 1 their scale of 6144 makes
        // them one and a half times as large, and buttonExtra widens their advance to 17 + 17 =
        // 34.
        colour = ids::TextColour::Grey;
        scale = font.buttonScale;
        y -= font.buttonRise;
    } else if (isAccent(c)) {
        x += font.accentX;
        y += font.accentY;
    }
    Prim_AddIconGT4(findGlyph(u8(c), font.iconGroup), x, y, Game().drawBuffer->primitives, Game().textOtEntry, Font_Colours(colour), 0, scale);
}
}  // namespace

const IconEntry* Font_Glyph(char character, int font) { return findGlyph(u8(character), Font_Metrics(font).iconGroup); }
const FontMetrics& Font_Metrics(int font) { return Fonts[font > 0 && font < int(std::size(Fonts)) ? font : 0]; }
// There are 32 entries, so just the low five bits of the index count: 49 selects entry 17.
IconColours& Font_Colours(u32 index) { return s_colours[index % std::size(s_colours)]; }

i16 Font_MeasureText(const char* text, int length, int font) {
    const FontMetrics& metrics = Font_Metrics(font);
    i32 width = 0;
    // A length of -1 becomes 65535 as u16, which leaves the terminating zero to end the loop.
    // Otherwise, whichever comes first ends it.
    for (u32 left = u16(length); *text && left; ++text, --left) width += advanceOf(*text, metrics);
    return i16(width);
}

i32 Font_ShownWidth(std::string_view text, int font) {
    // An empty view may hold a null pointer, and Font_MeasureText reads a character before it
    // looks at the count.
    return text.empty() ? 0 : Widescreen_ScaleAbout(Font_MeasureText(text.data(), int(text.size()), font), 0);
}

void Font_NoteCut(std::string_view text) {
    static std::set<std::size_t> told;
    // Dev_Hidden is asked first, so a text is remembered only when it is also logged. After that,
    // the stored hash keeps it from being logged again on every frame.
    if (Dev_Hidden() && told.insert(std::hash<std::string_view>()(text)).second)
        NativeLog_Print("[VEK Dev] no room for: %.*s\n", int(text.size()), text.data());
}

int Font_CharsThatFit(const char* text, int width, int font) {
    const std::string_view whole = text;
    if (Font_ShownWidth(whole, font) <= width) return int(whole.size());
    // The dots are measured in advance and their width set aside. The result counts just the
    // characters before them; adding the dots is up to the caller. If the dots alone take up the
    // width, the result is 0.
    const int space = width - Font_ShownWidth("...", font);
    std::size_t fitting = 0;
    while (fitting < whole.size() && Font_ShownWidth(whole.substr(0, fitting + 1), font) <= space) ++fitting;
    return int(fitting);
}

i16 Font_TruncateToWidth(const char* text, char* out, int outSize, int maxWidth, int font) {
    if (outSize < 1) return 0;
    const int length = int(strnlen(text, std::size_t(outSize - 1)));
    std::memcpy(out, text, std::size_t(length));
    out[length] = 0;
    i32 width = Font_ShownWidth(out, font);
    if (width <= maxWidth) return i16(width);
    Font_NoteCut(text);
    // Each pass writes the dots one place further left, over the previous ones. Starting at
    // outSize - 4 or lower leaves room for three dots and the zero: with outSize 10, at most 6 + 3
    // + 1 bytes are used. With outSize below 4 the loop doesn't run, and the text is left out.
    for (int kept = std::min(length - 1, outSize - 4); kept >= 0; --kept) {
        std::strcpy(out + kept, "...");
        width = Font_ShownWidth(out, font);
        if (width <= maxWidth) return i16(width);
    }
    out[0] = 0;
    return i16(width);
}

void Font_DrawString(const char* text, int length, int x, int y, int font, u32 flags) {
    const FontMetrics& metrics = Font_Metrics(font);
    // The anchor keeps the x that was passed in, before alignment moves the start. Scaling about
    // it keeps centred text centred and right-aligned text ending at the same place in a wide
    // picture.
    const i32 anchor = x, half = metrics.advance / 2;
    if (flags & AlignCentre)
        x -= Font_MeasureText(text, length, font) / 2;
    else if (flags & AlignRight)
        x -= Font_MeasureText(text, length, font);
    if (!(flags & Font_IsClipped)) {
        const i32 end = x + Font_MeasureText(text, length, font);
        TextEdges_Note({text, strnlen(text, std::size_t(u16(length)))}, Widescreen_ScaleAbout(x, anchor), Widescreen_ScaleAbout(end, anchor), y);
    }
    for (u32 left = u16(length); *text && left; ++text, --left) {
        // A wide picture narrows letters, and moves them towards the text's anchor.
        drawCharacter(*text, Widescreen_ScaleAbout(x + half, anchor) - half, y, metrics, flags & 0xFFF);
        x += advanceOf(*text, metrics);
    }
}

void Font_DrawString(const char* text, int x, int y, int font, u32 flags) { Font_DrawString(text, -1, x, y, font, flags); }

void Font_DrawString(const char* text, int x, int y, int font, u32 flags, u32* entry) {
    // drawCharacter takes its place in the ordering table from Game(), so the entry is swapped
    // there and put back for later texts.
    const Ptr<u32> before = Game().textOtEntry;
    Game().textOtEntry = entry;
    Font_DrawString(text, -1, x, y, font, flags);
    Game().textOtEntry = before;
}
