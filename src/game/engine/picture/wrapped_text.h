// Draws texts on several lines of limited width.
#pragma once
#include "core/types.h"

// Breaks lines at spaces and carriage returns, and within words that are too long for a line. Returns the height of the drawn text.
i32 Font_DrawWrapped(const char* text, u16 maxCharacters, i32 x, i32 y, i32 maxWidth, i32 font, u32 flags);
i32 Font_DrawWrapped(const char* text, i32 x, i32 y, i32 maxWidth, i32 font, u32 flags);
