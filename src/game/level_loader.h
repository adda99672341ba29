// Loads a level in ten steps, at most one in each frame.
#pragma once
#include "core/types.h"

struct GameState;
struct LevelHeader;

// Returns the next LoadStep, `step` itself while the loader has to wait, Finished, or ChangeRequested if the level is missing.
i32 Level_LoadStep(GameState& game, i32 step);
i32 Level_IdByName(const char* text);                   // the first level whose file name is the beginning of `text`, else 0
void Level_BindHub(GameState& game, LevelHeader* hub);  // makes the hub the current level, with its models, icons and name; set GameState::levelId first
