// Finds the two ghosts that a track may bring for its time trial.
#pragma once
#include "game/engine/formats/level_format.h"
#include "game/engine/ghost_tape.h"

// number: 0 for the slower ghost, 1 for the faster one, which races once the player has beaten the first. Null: the level has no such ghost.
GhostTape* Level_GhostTape(LevelHeader& level, int number);
