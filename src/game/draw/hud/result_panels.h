// Boxes with times after the finish.
#pragma once
#include "core/types.h"

struct GameState;

void Hud_DrawBestTimesTable(i32 x, i32 y, i32 mode);  // x and y: middle of the top; mode: 1 for relic races, otherwise 0
// Call once a frame. `startFrame`: frames by which the panel leaves earlier
void Hud_DrawTimesPanel(i32 racer, i32 startFrame);
void Hud_DrawTotalTimeBox(i32 x, i32 y, u32 timeFlags);

struct TimesBox {
    i32 height, lift;  // lift: y of the box's top, relative to the total time
};
TimesBox TimesPanel_Box(i32 laps);
