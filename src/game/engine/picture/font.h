// Texts in the game's three fonts (ids::Font). A colour is an index of ids::TextColour, with its alignment bits.
#pragma once
#include "game/engine/picture/prims.h"

#include <string_view>

struct FontMetrics {
    i16 advance, narrowAdvance, lineHeight;    // narrow: '.' and ':'
    i16 buttonExtra, buttonRise, buttonScale;  // of the buttons' pictures, which stand for * @ [ ^
    i16 accentX, accentY;                      // of the accents, bytes 1 and 2 before a letter
    i16 iconGroup;
};
const FontMetrics& Font_Metrics(int font);

IconColours& Font_Colours(u32 index);

i16 Font_MeasureText(const char* text, int length, int font);  // -1: all of it
inline i16 Font_MeasureAll(const char* text, int font) { return Font_MeasureText(text, -1, font); }

// What a text takes of the screen: a wide picture narrows its letters. Whoever asks whether it fits asks this, and the two below do, too.
i32 Font_ShownWidth(std::string_view text, int font);
int Font_CharsThatFit(const char* text, int width, int font);                                // with "..." behind them
i16 Font_TruncateToWidth(const char* text, char* out, int outSize, int maxWidth, int font);  // ends with "..." when it was cut
void Font_NoteCut(std::string_view text);                                                    // runs without a window log what nobody can read

inline constexpr u32 Font_IsClipped = 0x1000;  // a flag for texts that scroll behind a window and may be wider

// Into the frame's text entry, or into the one that is given.
void Font_DrawString(const char* text, int length, int x, int y, int font, u32 flags);
void Font_DrawString(const char* text, int x, int y, int font, u32 flags);
void Font_DrawString(const char* text, int x, int y, int font, u32 flags, u32* entry);
