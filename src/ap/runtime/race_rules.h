// Which races have to do with the seed.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

bool Race_AllowsChecks();                        // one player in a race of the adventure: what he does there may be a check
bool Race_IsOutsideSeed(const GameState& game);  // an arcade race, a time trial, a race for several, or a custom track that plays without a seed
bool Race_IsOverFor(const Driver& driver);       // the arenas mark nobody as finished
// The level; ReportedLevelCustom where a custom track plays without a seed. CustomTrack_LevelIdOrCustom says that of a seed's custom tracks, too.
i32 ApRace_ReportedLevel(const GameState& game);
