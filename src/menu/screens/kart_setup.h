// Shows and changes the values of a racer's kart.
#pragma once
#include "core/types.h"
#include "menu/menu.h"

struct GaugeState {  // present lengths of a racer's gauges, which grow to their full value when the screen opens or another racer is marked
    i32 length[3];
    i32 character;
};
// `focusedRow`: 0 marks the boost, 1 to 3 a gauge, below 0 none
void KartSetup_DrawStatRow(i32 character, i32 y, i32 focusedRow, GaugeState& gauges);
// Returns the marked row (CapabilityChain); -1: none can be changed.
i32 KartSetup_Steer(i32 character, i32 chain, u32 tapped);

bool KartSetup_IsAvailable();
void KartSetup_Open(ScreenLeft whenLeft);

struct PrimArena;
// `length`: at most 78; `borders`: colours at the ends of the six segments, from left to right
void KartSetup_DrawGauge(i32 x, i32 y, i32 length, const u32 (&borders)[7], u32* entry, PrimArena& arena);
