// The boxes with times after the finish: the racer's own times, and the best times of the track.
#pragma once
#include "core/types.h"

struct GameState;

void Hud_DrawBestTimesTable(i32 x, i32 y, i32 mode);  // x and y: middle of the top; mode: 1 for relic races, otherwise 0
void Hud_DrawTimesPanel(i32 racer, i32 startFrame);   // once a frame; startFrame: number of frames by which the panel leaves earlier than usual
void Hud_DrawTotalTimeBox(i32 x, i32 y, u32 timeFlags);

struct TimesBox {
    i32 height, lift;  // lift: y of the top, relative to the total time
};
TimesBox TimesPanel_Box(i32 laps);
