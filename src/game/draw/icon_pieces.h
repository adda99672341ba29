// Small pictures that menus and HUD share.
#pragma once
#include "game/engine/picture/prims.h"

struct Driver;

// The name where the portrait is missing. The racer is a custom one's slot, or -1.
void Portrait_DrawOrName(i32 character, i32 racer, i32 x, i32 y, bool dimmed, bool centred);

// Arrows to both sides of what can be changed; they blink.
void Menu_DrawLeftArrow(i32 x, i32 y);
void Menu_DrawRightArrow(i32 x, i32 y);
void Menu_DrawArrowPair(i32 leftX, i32 rightX, i32 y);
void Menu_DrawArrowsAroundText(i32 x, i32 y, const char* text);  // a centred text in the big font
