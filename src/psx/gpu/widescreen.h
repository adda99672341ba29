// Wide pictures show more at the sides. Things that must keep their shape are made narrower by a factor.
#pragma once
#include "core/types.h"

i32 Widescreen_Factor2048();  // 2048 for a 4:3 picture, less for wider ones
i32 Widescreen_ScaleAbout(i32 x, i32 anchor);
void Widescreen_SquashQuadX(i16 (&x)[4], i32 anchor);
void Widescreen_NarrowQuad(i16 (&x)[4]);  // moves both sides towards the quad's centre; x: left, right, left, right
