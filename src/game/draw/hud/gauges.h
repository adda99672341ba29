// Small gauges for a driver. For the meters, x and y are the right and bottom edge.
#pragma once
#include "core/types.h"

struct Driver;

void Hud_DrawBigTimer(i32 x, i32 y, const Driver& racer);    // time in the air, as digits and as a column; x: left edge of the column
void Hud_DrawSlideMeter(i32 x, i32 y, const Driver& racer);  // shows when a slide can give a boost
void Hud_DrawSpeedMeter(i32 x, i32 y, const Driver& racer);
void Hud_DrawReservesMeter(i32 x, i32 y, const Driver& racer);  // boost that is left
void Hud_DrawSpeedometer(i32 x, i32 y, const Driver& racer);    // a dial; x and y are the middle of its base
void Hud_DrawDriftRing(i32 x, i32 y, const Driver& racer);      // a ring around x and y, while a slide can still give a boost
u32 Hud_SlideColour(i32 charge, i32 most, i32 sweetSpot, bool gradual);
