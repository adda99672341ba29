// What a seed changes about bosses and their weapons.
#pragma once
#include "core/types.h"

struct BossStep;

// Answered in ap/runtime/rivals.cpp
i32 ApRace_CupBoss();            // character of the boss who takes part in this leg of a seed's cup; -1 none
bool ApRace_HasOwnDifficulty();  // true in a race of the seed, where the difficulty of arcade races doesn't count

// Answered in ap/runtime/boss_attacks.cpp
const BossStep* ApBoss_OverrideScript();  // the attacks that the seed gives this race's boss; null: those of the game itself
