// What the pages of the options have in common: rows with a label and a value, the bar on the chosen one, and how the cursor moves.
#pragma once
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/types.h"

#include <string>

// What the buttons say on every page of the program, unlike in the console's own menus, where circle chooses. A page on which square does something asks for
// that first, and never goes back with it.
namespace PageKey {
inline constexpr u32 Square = ids::PadBit::Square | ids::PadBit::SquareCopy;
inline constexpr u32 Confirm = ids::PadBit::Cross | ids::PadBit::Start, Back = ids::PadBit::Circle | ids::PadBit::Triangle | Square;
}  // namespace PageKey

namespace PageLine {
inline constexpr i32 Left = 56, Right = 476, Middle = 256, Buttons = 198;
}
void PageList_Move(i32& row, i32 count, u32 tapped);             // up and down, around both ends; on and on while it is held: once a frame
bool PageList_IsForAll();                                        // in a paused race whoever has paused it chooses, else the first player
i32 PageList_Turn(u32 tapped);                                   // left -1, right 1, again and again while it is held
void PageList_AnswerTyping(u32 tapped);                          // the buttons keep or drop the text that is typed
i32 PageList_FirstVisible(i32 row, i32 count, i32 visibleRows);  // the chosen row stays in the middle where it can
void PageList_DrawLabel(const char* label, i32 y, bool isChosen);
void PageList_DrawBar(i32 y, i32 height = 12, bool isCentred = false);
bool PageList_FooterFits(const std::string& prompt);
// In the glyphs of the player's pad. Keys have long names: where nothing stands above the line, it may take two.
i32 PageList_DrawFooter(const std::string& prompt, bool mayBreak = false);  // the line where it begins
