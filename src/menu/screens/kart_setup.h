// What a character's kart can do: his boost and three gauges. In a seed the player may choose lower ranks than he has received.
#pragma once
#include "core/types.h"
#include "menu/menu.h"

struct GaugeState {  // kept by the screen: the gauges grow
    i32 length[3];
    i32 character;
};
void KartSetup_DrawStatRow(i32 character, i32 y, i32 focusedRow, GaugeState& gauges);  // row 0 is the boost, below 0 none
i32 KartSetup_Steer(i32 character, i32 chain, u32 tapped);  // what the directions do to that row and to its rank: the row that is marked now

bool KartSetup_IsAvailable();
void KartSetup_Open(ScreenLeft whenLeft);  // from the pause menu

struct PrimArena;
void KartSetup_DrawGauge(i32 x, i32 y, i32 length, const u32 (&borders)[7], u32* entry, PrimArena& arena);  // of 78 points at most
