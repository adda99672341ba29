// Draws racers' portraits, blinking arrows and stars.
#pragma once
#include "game/engine/picture/prims.h"

struct Driver;

// `racer`: slot of a custom racer, or -1. `x`: middle of the picture if `centred`, otherwise 16 to the right of its left edge
void Portrait_DrawOrName(i32 character, i32 racer, i32 x, i32 y, bool dimmed, bool centred);

// Blinking arrows beside a value or a page that the left and right buttons change.
void Menu_DrawLeftArrow(i32 x, i32 y);
void Menu_DrawRightArrow(i32 x, i32 y);
void Menu_DrawArrowPair(i32 leftX, i32 rightX, i32 y);
void Menu_DrawArrowsAroundText(i32 x, i32 y, const char* text);  // `x`: middle of a text in the big font

// A star of four rays, gold for what was won and otherwise grey. x, y: its middle; reach: length of a ray
void Menu_DrawStar(i32 x, i32 y, i32 reach, bool isWon);
