// Draws texts on several lines of limited width.
#pragma once
#include "core/types.h"

// Draws at most `maxCharacters` of the text. Lines are broken at spaces and carriage returns; only a word that is too wide for a line is cut. Returns the
// height of the drawn text.
i32 Font_DrawWrapped(const char* text, u16 maxCharacters, i32 x, i32 y, i32 maxWidth, i32 font, u32 flags);
i32 Font_DrawWrapped(const char* text, i32 x, i32 y, i32 maxWidth, i32 font, u32 flags);
