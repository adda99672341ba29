// What a seed changes about bosses and difficulty.
#pragma once
#include "core/types.h"

struct BossStep;

// Answered in ap/runtime/rivals.cpp
i32 ApRace_CupBoss();            // character of the boss in this cup race; -1: none
bool ApRace_HasOwnDifficulty();  // true: the race belongs to a pad or a boss's cup of the seed, so the difficulty of arcade races doesn't count

// Answered in ap/runtime/boss_attacks.cpp
const BossStep* ApBoss_OverrideScript();  // the attacks that the seed gives this race's boss; null: those of the game itself
