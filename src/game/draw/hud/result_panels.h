// Boxes with times: after the finish, and of the best that a track has seen.
#pragma once
#include "core/types.h"

struct GameState;

void Hud_DrawBestTimesTable(i32 x, i32 y, i32 mode);  // its upper middle; mode 1: of relic races
void Hud_DrawTimesPanel(i32 racer, i32 startFrame);   // slides in, stays and leaves; once a frame
void Hud_DrawTotalTimeBox(i32 x, i32 y, u32 timeFlags);

struct TimesBox {
    i32 height, lift;  // lift: its top above the total time
};
TimesBox TimesPanel_Box(i32 laps);
