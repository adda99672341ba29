// Which races belong to the seed.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

bool Race_AllowsChecks();                        // true: a race of the adventure with one player, so the player's actions can be checks
bool Race_IsOutsideSeed(const GameState& game);  // true: an arcade race, a time trial, a race with several players, or a custom track without a seed
bool Race_IsOverFor(const Driver& driver);       // needed because arenas don't mark karts as finished
// The level's number; ReportedLevelCustom for a custom track without a seed. For custom tracks of a seed, too,
// CustomTrack_LevelIdOrCustom returns ReportedLevelCustom.
i32 ApRace_ReportedLevel(const GameState& game);
