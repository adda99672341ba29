// Numbers in the displays of races and hubs: lap, place, points, and what has been collected.
#pragma once
#include "core/types.h"

struct Driver;

// Totals of the adventure. With a seed, relics and trophies are those that were received; without a seed, a prize that is being awarded isn't counted yet.
void Hud_DrawTallyA(i32 x, i32 y);  // relics
void Hud_DrawTallyB(i32 x, i32 y);  // keys
void Hud_DrawTallyC(i32 x, i32 y);  // trophies

void Hud_DrawCrystalCount(i32 x, i32 y, const Driver& racer);  // for a crystal challenge
void Hud_DrawCrateCount(i32 x, i32 y, const Driver& racer);    // time crates
void Hud_DrawLap(i32 x, i32 y, const Driver& racer);           // x: right edge
void Hud_DrawPlace(i32 x, i32 y, const Driver& racer);         // a large digit and its ending, such as "ND"
void Hud_DrawPlaceText(i32 x, i32 y, const Driver& racer);     // "2ND", centred; "ND" if the large digit is shown
void Hud_DrawBattleScore(i32 x, i32 y, const Driver& racer);   // points or lives

void Hud_DrawFruit(i32 x, i32 y, const Driver& racer, u32 colour);
void Hud_DrawQuennaBank(i32 x, i32 y, const Driver& racer);  // x and y: place of the fruit counter, below which the bank is shown
void Hud_DrawQuennaTotals();                                 // at the top of the screen in a hub
