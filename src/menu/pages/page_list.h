// What the pages of the options have in common: rows with a label and a value, the bar on the chosen one, and how the cursor moves.
#pragma once
#include "core/ids/icon.h"
#include "core/types.h"

namespace PageLine {
inline constexpr i32 Left = 56, Right = 476, Middle = 256;
}
void PageList_Move(i32& row, i32 count, u32 tapped);             // up and down, around both ends
i32 PageList_FirstVisible(i32 row, i32 count, i32 visibleRows);  // the chosen row stays in the middle where it can
void PageList_DrawLabel(const char* label, i32 y, bool isChosen);
void PageList_DrawValue(const char* value, i32 y, u32 colour = ids::TextColour::White);
void PageList_DrawBar(i32 y, i32 height = 12);
void PageList_DrawFooter(const char* prompt);  // in the glyphs of the player's pad
