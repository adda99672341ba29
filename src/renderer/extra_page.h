// A second texture like the console's video memory, for pictures that the program adds.
#pragma once
#include "renderer/draw_split.h"

// returns the texture; 0: no renderer, or `rect` doesn't fit
u32 ExtraPage_Load(const VramRect& rect, const u16* texels);
void ExtraPage_Destroy();
