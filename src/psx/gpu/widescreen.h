// The game's picture is stretched to the shape that the player has chosen. For wide pictures, these functions make things narrower beforehand, so that for
// example letters keep their shape.
#pragma once
#include "core/types.h"

i32 Widescreen_Factor2048();  // factor for widths, times 2048: 2048 in a 4:3 picture, less in wider ones
i32 Widescreen_ScaleAbout(i32 x, i32 anchor);
void Widescreen_SquashQuadX(i16 (&x)[4], i32 anchor);
void Widescreen_NarrowQuad(i16 (&x)[4]);  // moves both sides towards the quad's centre; x: left, right, left, right
