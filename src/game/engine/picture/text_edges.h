// Finds texts that run over the left or right edge of the box behind them or of the screen, and logs these texts if the game runs without a window.
#pragma once
#include "game/engine/picture/prims.h"

#include <string_view>

void TextEdges_Note(std::string_view text, i32 left, i32 right, i32 y);  // call for texts that aren't clipped on purpose
void TextEdges_CheckBox(const ScreenRect& box);                          // call after the texts in the box have been drawn
