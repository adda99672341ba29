// The title screen: main menu, prompts and demo.
#pragma once
#include "core/types.h"

struct GameState;

void Title_Frame(GameState& game);  // call once a frame on the title screen and in the intro
void Title_StartDemo(GameState& game);
const char* Title_Notice();  // shown below the main menu; null: none
