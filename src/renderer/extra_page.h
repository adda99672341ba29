// A second page as large as the console's video memory, for pictures that the disc does not hold. Primitives choose it by their texture-page word
// (TexPage::SourceD); nothing is ever drawn there.
#pragma once
#include "renderer/draw_split.h"

u32 ExtraPage_Load(const VramRect& rect, const u16* texels);  // the page's texture, created by the first call; 0 without a renderer, or if `rect` doesn't fit
void ExtraPage_Destroy();
