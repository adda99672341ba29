// The numbers of the race display: lap, place, points, and what has been collected.
#pragma once
#include "core/types.h"

struct Driver;

// Of the adventure; one that is being awarded right now counts only afterwards.
void Hud_DrawTallyA(i32 x, i32 y);  // relics
void Hud_DrawTallyB(i32 x, i32 y);  // keys
void Hud_DrawTallyC(i32 x, i32 y);  // trophies

void Hud_DrawCrystalCount(i32 x, i32 y, const Driver& racer);  // of a crystal challenge
void Hud_DrawCrateCount(i32 x, i32 y, const Driver& racer);    // time crates
void Hud_DrawLap(i32 x, i32 y, const Driver& racer);           // x: its right edge
void Hud_DrawPlace(i32 x, i32 y, const Driver& racer);         // "ND", behind a large digit
void Hud_DrawPlaceText(i32 x, i32 y, const Driver& racer);     // "2ND", centred; where the large digit is, "ND" behind it
void Hud_DrawBattleScore(i32 x, i32 y, const Driver& racer);   // points or lives

void Hud_DrawFruit(i32 x, i32 y, const Driver& racer, u32 colour);  // that he carries
void Hud_DrawQuennaBank(i32 x, i32 y, const Driver& racer);         // under the fruit
void Hud_DrawQuennaTotals();                                        // on the top of a menu
