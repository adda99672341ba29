// Wide pictures show more to the sides: what must keep its shape is squeezed by the picture's factor.
#pragma once
#include "core/types.h"

i32 Widescreen_Factor2048();  // 2048 for a 4:3 picture, less for wider ones
i32 Widescreen_ScaleAbout(i32 x, i32 anchor);
void Widescreen_SquashQuadX(i16 (&x)[4], i32 anchor);
void Widescreen_NarrowQuad(i16 (&x)[4]);  // about its centre; left, right, left, right
