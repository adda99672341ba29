// Texts in the game's three fonts.
#pragma once
#include "game/engine/picture/prims.h"

#include <string_view>

struct FontMetrics {
    i16 advance, narrowAdvance, lineHeight;    // narrowAdvance: for '.' and ':'
    i16 buttonExtra, buttonRise, buttonScale;  // for * @ [ ^, which are drawn as pad buttons: extra width, shift upwards, and size (4096 = 1.0)
    i16 accentX, accentY;                      // position of an accent; in a text, the code 1 or 2 before a letter is its accent
    i16 iconGroup;
};
const struct IconEntry* Font_Glyph(char character, int font);  // picture of a letter; null: none
const FontMetrics& Font_Metrics(int font);

IconColours& Font_Colours(u32 index);

i16 Font_MeasureText(const char* text, int length, int font);  // length -1: the whole text
inline i16 Font_MeasureAll(const char* text, int font) { return Font_MeasureText(text, -1, font); }

// Width on the screen, where a wide picture narrows the letters. Use this function to find out whether a text fits.
i32 Font_ShownWidth(std::string_view text, int font);
int Font_CharsThatFit(const char* text, int width, int font);  // number of characters that fit; if the text is too wide, as many as fit before "..."
// a text that is too wide ends with "...", or is left out if the dots don't fit either
i16 Font_TruncateToWidth(const char* text, char* out, int outSize, int maxWidth, int font);
void Font_NoteCut(std::string_view text);  // logs a text that was cut off, if the game's window is hidden

inline constexpr u32 Font_IsClipped = 0x1000;  // for texts that are cut off on purpose, such as scrolling ones

// flags: a colour of ids::TextColour, and if wanted an alignment and Font_IsClipped. length -1: the whole text. entry: place in the ordering table.
void Font_DrawString(const char* text, int length, int x, int y, int font, u32 flags);
void Font_DrawString(const char* text, int x, int y, int font, u32 flags);
void Font_DrawString(const char* text, int x, int y, int font, u32 flags, u32* entry);
