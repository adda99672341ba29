// The boxes with times after the finish: the racer's own times, and the best times of the track.
#pragma once
#include "core/types.h"

struct GameState;

void Hud_DrawBestTimesTable(i32 x, i32 y, i32 mode);  // x and y: middle of the top; mode: 1 for relic races, otherwise 0
// call once a frame; the panel leaves after 10 seconds, or `startFrame` frames earlier
void Hud_DrawTimesPanel(i32 racer, i32 startFrame);
void Hud_DrawTotalTimeBox(i32 x, i32 y, u32 timeFlags);

struct TimesBox {
    i32 height, lift;  // height of the box around a racer's times; lift: y of the box's top, relative to the total time
};
TimesBox TimesPanel_Box(i32 laps);
