// Parts that the program's pages share.
#pragma once
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/types.h"

#include <string>

// Circle goes back on these pages, but chooses in the console's own menus.
namespace PageKey {
inline constexpr u32 Square = ids::PadBit::Square | ids::PadBit::SquareCopy;
inline constexpr u32 Confirm = ids::PadBit::Cross | ids::PadBit::Start, Back = ids::PadBit::Circle | ids::PadBit::Triangle | Square;
}  // namespace PageKey

namespace PageLine {
inline constexpr i32 Left = 56, Right = 476, Middle = 256, Buttons = 198;
}
void PageList_Move(i32& row, i32 count, u32 tapped);             // Call once a frame. A press wraps at both ends, a held button stops there.
bool PageList_IsForAll();                                        // true in a pause: every player's pad counts
i32 PageList_Turn(u32 tapped);                                   // Call once a frame. -1: left, 1: right, 0: neither; repeats while the button is held
void PageList_AnswerTyping(u32 tapped);                          // ends typing: confirm keeps the text, back drops the text
i32 PageList_FirstVisible(i32 row, i32 count, i32 visibleRows);  // number of the top visible row, chosen so that the cursor is in the middle if possible
void PageList_DrawLabel(const char* label, i32 y, bool isChosen);
void PageList_DrawBar(i32 y, i32 height = 12, bool isCentred = false);
bool PageList_FooterFits(const std::string& prompt);
// `mayBreak`: the text may take two lines
i32 PageList_DrawFooter(const std::string& prompt, bool mayBreak = false);  // returns y of the text's upper line
