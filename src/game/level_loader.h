// Loads a level in ten steps, one a frame, while the frames go on.
#pragma once
#include "core/types.h"

struct GameState;
struct LevelHeader;

i32 Level_LoadStep(GameState& game, i32 step);          // the next LoadStep; the same one while it waits; Finished
i32 Level_IdByName(const char* text);                   // the first level whose file name begins the text, else 0
void Level_BindHub(GameState& game, LevelHeader* hub);  // its models, icons and name are in force; GameState::levelId is its number
