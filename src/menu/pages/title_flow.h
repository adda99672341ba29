// What happens on the title screen by itself: the main menu and prompts open, and the demo starts when nobody touches a pad.
#pragma once
#include "core/types.h"

struct GameState;

void Title_Frame(GameState& game);  // call once a frame on the title screen and in the intro before it
void Title_StartDemo(GameState& game);
const char* Title_Notice();  // news for the player, shown below the main menu; null: none
