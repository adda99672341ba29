// Loads a level in ten steps, at most one in each frame.
#pragma once
#include "core/types.h"

struct GameState;
struct LevelHeader;

i32 Level_LoadStep(GameState& game, i32 step);          // returns the next LoadStep, the same one if it has to wait, or Finished
i32 Level_IdByName(const char* text);                   // the first level whose file name is the beginning of `text`, else 0
void Level_BindHub(GameState& game, LevelHeader* hub);  // uses the hub's models, icons and name; GameState::levelId has to be its number
