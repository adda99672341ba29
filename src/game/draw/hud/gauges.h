// Small gauges for a driver. For the meters, x and y are the right and bottom edge.
#pragma once
#include "core/types.h"

struct Driver;

void Hud_DrawBigTimer(i32 x, i32 y, const Driver& racer);    // time in the air, as digits and as a column; x: left edge of the column
void Hud_DrawSlideMeter(i32 x, i32 y, const Driver& racer);  // fills up while the kart slides; a boost works only in the last part of the bar
void Hud_DrawSpeedMeter(i32 x, i32 y, const Driver& racer);
void Hud_DrawReservesMeter(i32 x, i32 y, const Driver& racer);  // how long the present boost lasts; a full bar is 5 seconds or more
void Hud_DrawSpeedometer(i32 x, i32 y, const Driver& racer);    // x and y: middle of the dial's base
void Hud_DrawDriftRing(i32 x, i32 y, const Driver& racer);      // the slide meter as a ring around x and y
u32 Hud_SlideColour(i32 charge, i32 most, i32 sweetSpot, bool gradual);
