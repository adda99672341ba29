// Loads a level in ten steps, at most one in each frame.
#pragma once
#include "core/types.h"

struct GameState;
struct LevelHeader;

// Runs a step and returns the next LoadStep: `step` itself while the loader has to wait, Finished at the end, or ChangeRequested if the level is missing, in
// which case the main menu follows.
i32 Level_LoadStep(GameState& game, i32 step);
i32 Level_IdByName(const char* text);  // the first level whose file name is the beginning of `text`; 0 if there is none, although 0 is a level, too
void Level_BindHub(GameState& game, LevelHeader* hub);  // makes the hub the current level, with its models, icons and name; set GameState::levelId first
