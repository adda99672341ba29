// Runs without a window tell which texts run over an edge: of the box that is drawn behind them, or of the picture.
#pragma once
#include "game/engine/picture/prims.h"

#include <string_view>

void TextEdges_Note(std::string_view text, i32 left, i32 right, i32 y);  // every text that is drawn
void TextEdges_CheckBox(const ScreenRect& box);                          // after what stands in it
