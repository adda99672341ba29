// Makes things narrower for wide pictures, so that letters for example keep their shape when the picture is stretched.
#pragma once
#include "core/types.h"

i32 Widescreen_Factor2048();  // factor for widths, times 2048: 2048 in a 4:3 picture, less in wider pictures
i32 Widescreen_ScaleAbout(i32 x, i32 anchor);
void Widescreen_SquashQuadX(i16 (&x)[4], i32 anchor);
void Widescreen_NarrowQuad(i16 (&x)[4]);  // `x`: left, right, left, right
