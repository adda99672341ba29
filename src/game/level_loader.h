// Loads a level in steps, at most one in each frame.
#pragma once
#include "core/types.h"

struct GameState;
struct LevelHeader;

// Returns the next LoadStep, or `step` itself while the loader has to wait.
i32 Level_LoadStep(GameState& game, i32 step);
i32 Level_IdByName(const char* text);  // returns the first level whose `LevelInfo::file` is the beginning of `text`; 0: level 0, or no such level
void Level_BindHub(GameState& game, LevelHeader* hub);  // makes the hub the current level, with its models, icons and name; set GameState::levelId first
