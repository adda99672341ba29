// What the title screen does by itself: the race that a developer has asked for, and the demo when nobody touches a pad.
#pragma once
#include "core/types.h"

struct GameState;

void Title_Frame(GameState& game);  // once a frame on the title screen and before it
void Title_StartDemo(GameState& game);
const char* Title_Notice();  // a line for whoever reads the main menu, or null
