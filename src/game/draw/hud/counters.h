// Numbers in the displays of races and hubs, such as laps and collected fruit.
#pragma once
#include "core/types.h"

struct Driver;

// Totals of the adventure. In a seed, relics and trophies are those that were received.
void Hud_DrawTallyA(i32 x, i32 y);  // relics; in a seed the numbers of sapphire, gold and platinum relics take turns
void Hud_DrawTallyB(i32 x, i32 y);  // keys
void Hud_DrawTallyC(i32 x, i32 y);  // trophies

void Hud_DrawCrystalCount(i32 x, i32 y, const Driver& racer);  // "x03/20": crystals taken by the racer, and all in the level
void Hud_DrawCrateCount(i32 x, i32 y, const Driver& racer);    // "x03/20": time crates broken, and all in the level; drawn 20 to the right of x and 14 above y
void Hud_DrawLap(i32 x, i32 y, const Driver& racer);           // the present lap and the number of laps; x: right edge of the text
void Hud_DrawPlace(i32 x, i32 y, const Driver& racer);         // the racer's rank as a large digit with its ending, such as "ND"
void Hud_DrawPlaceText(i32 x, i32 y, const Driver& racer);     // "2ND", centred on x; beside the large 3D digit only "ND", which begins at x
void Hud_DrawBattleScore(i32 x, i32 y, const Driver& racer);   // points of the racer's team, or in a battle for lives the racer's own lives

void Hud_DrawFruit(i32 x, i32 y, const Driver& racer, u32 colour);
void Hud_DrawQuennaBank(i32 x, i32 y, const Driver& racer);  // `x` and `y`: place of the fruit counter; the bank's amount is shown below it
void Hud_DrawQuennaTotals();                                 // Quenna that can be spent, and all that was ever banked; at the top of the screen in a hub
