// A second texture as large as the console's video memory, for pictures that the program adds to the game's. Primitives choose this texture by their
// texture-page word (TexPage::SourceD); nothing is ever drawn into it.
#pragma once
#include "renderer/draw_split.h"

// copies texels to `rect` and returns the page's texture; 0 without a renderer, or if `rect` doesn't fit
u32 ExtraPage_Load(const VramRect& rect, const u16* texels);
void ExtraPage_Destroy();
