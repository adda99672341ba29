// Which races have to do with the seed.
#pragma once
#include "core/types.h"

struct GameState;

bool Race_AllowsChecks();                        // one player in a race of the adventure: what he does there may be a check
bool Race_IsOutsideSeed(const GameState& game);  // an arcade race, a time trial, a battle, or a custom track that plays without a seed
i32 Multiworld_Level(const GameState& game);     // the level; CustomTrackLevel where a custom track plays without a seed
inline constexpr i32 CustomTrackLevel = 128;
