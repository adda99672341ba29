// Parts that the program's pages share: what their buttons do, how the cursor moves, and how rows and the footer are drawn.
#pragma once
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/types.h"

#include <string>

// The buttons for all pages of the program. In the console's own menus circle chooses, on these pages circle goes back. Where square has an action, square
// doesn't go back.
namespace PageKey {
inline constexpr u32 Square = ids::PadBit::Square | ids::PadBit::SquareCopy;
inline constexpr u32 Confirm = ids::PadBit::Cross | ids::PadBit::Start, Back = ids::PadBit::Circle | ids::PadBit::Triangle | Square;
}  // namespace PageKey

namespace PageLine {
inline constexpr i32 Left = 56, Right = 476, Middle = 256, Buttons = 198;
}
void PageList_Move(i32& row, i32 count, u32 tapped);  // moves `row` with up and down; a press wraps at both ends, a held button stops there. Call once a frame.
bool PageList_IsForAll();                             // true in a pause, where every player's pad counts
i32 PageList_Turn(u32 tapped);                        // -1 for left, 1 for right, otherwise 0; repeats while the button is held. Call once a frame.
void PageList_AnswerTyping(u32 tapped);               // ends typing: confirm keeps the text, back drops the text
i32 PageList_FirstVisible(i32 row, i32 count, i32 visibleRows);  // number of the top visible row, chosen so that the cursor is in the middle if possible
void PageList_DrawLabel(const char* label, i32 y, bool isChosen);
void PageList_DrawBar(i32 y, i32 height = 12, bool isCentred = false);
bool PageList_FooterFits(const std::string& prompt);
// Names buttons as on the first player's device. mayBreak: the text may take two lines, which the long names of keys sometimes need.
i32 PageList_DrawFooter(const std::string& prompt, bool mayBreak = false);  // returns y of the text's upper line
