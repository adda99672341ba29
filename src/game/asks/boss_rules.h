// What a seed changes about bosses and their weapons.
#pragma once
#include "core/types.h"

struct BossStep;

// Answered in ap/runtime/rivals.cpp
i32 ApRace_CupBoss();            // boss of the running garage race or cup leg of the seed, -1 none
bool ApRace_HasOwnDifficulty();  // true: the difficulty belongs to the seed's entry, not to the race

// Answered in ap/runtime/boss_attacks.cpp
const BossStep* ApBoss_OverrideScript();  // up to 15 steps; null for the game's own script
