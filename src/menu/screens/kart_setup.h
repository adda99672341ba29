// What a character's kart can do: its boost and three gauges, each with a chain of ranks. In a seed the player may choose lower ranks than those received.
#pragma once
#include "core/types.h"
#include "menu/menu.h"

struct GaugeState {  // present lengths of a racer's gauges, which grow to their full value when the screen opens or another racer is marked
    i32 length[3];
    i32 character;
};
void KartSetup_DrawStatRow(i32 character, i32 y, i32 focusedRow, GaugeState& gauges);  // focusedRow: 0 the boost, 1 to 3 the gauges, below 0 none
i32 KartSetup_Steer(i32 character, i32 chain, u32 tapped);  // marks another chain or changes its rank; returns the marked chain, -1 if all are locked

bool KartSetup_IsAvailable();
void KartSetup_Open(ScreenLeft whenLeft);

struct PrimArena;
// length: at most 78; borders: colours at the ends of the gauge's six segments, from left to right
void KartSetup_DrawGauge(i32 x, i32 y, i32 length, const u32 (&borders)[7], u32* entry, PrimArena& arena);
