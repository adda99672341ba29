// Which races belong to the seed.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

bool Race_AllowsChecks();                        // true: one player plays the adventure, in a race or a hub, so the player's actions can be checks
bool Race_IsOutsideSeed(const GameState& game);  // true: an arcade race, time trial or battle, several players, or a custom track without a seed
bool Race_IsOverFor(const Driver& driver);       // also true for lost races, and in arenas, which don't mark karts as finished
// The level's number; ReportedLevelCustom for a custom track without a seed. CustomTrack_LevelIdOrCustom returns ReportedLevelCustom for custom tracks of a
// seed, too.
i32 ApRace_ReportedLevel(const GameState& game);
