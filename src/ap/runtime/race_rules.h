// Answers small questions about the running race, such as whether it belongs to the seed.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

bool Race_AllowsChecks();                        // true: checks can be earned in this race or hub, if a seed is played
bool Race_IsOutsideSeed(const GameState& game);  // true: for example an arcade race, or a custom track without a seed
bool Race_IsOverFor(const Driver& driver);       // also true if the race has ended for everybody
// ReportedLevelCustom for a custom track without a seed.
i32 ApRace_ReportedLevel(const GameState& game);
