// Answers small questions about the running race, such as whether it belongs to the seed.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

bool Race_AllowsChecks();                        // true: checks can be earned in this race or hub, if a seed is played
bool Race_IsOutsideSeed(const GameState& game);  // true: an arcade race, time trial or battle, several players, or a custom track without a seed
bool Race_IsOverFor(const Driver& driver);       // true: the driver has finished, or the race has ended for everybody, for example because it was lost
// The level's number; ReportedLevelCustom for a custom track without a seed. CustomTrack_LevelIdOrCustom returns ReportedLevelCustom for custom tracks of a
// seed, too.
i32 ApRace_ReportedLevel(const GameState& game);
