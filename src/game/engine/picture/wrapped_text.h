// Texts on several lines.
#pragma once
#include "core/types.h"

// Breaks lines at spaces and at carriage returns; a word wider than a line is cut. Answers the height of what was drawn.
i32 Font_DrawWrapped(const char* text, u16 maxCharacters, i32 x, i32 y, i32 maxWidth, i32 font, u32 flags);
i32 Font_DrawWrapped(const char* text, i32 x, i32 y, i32 maxWidth, i32 font, u32 flags);
