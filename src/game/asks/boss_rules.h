// What a seed changes of bosses and of their weapons.
#pragma once
#include "core/types.h"

struct BossStep;

// Answered in ap/runtime/rivals.cpp
i32 ApRace_CupBoss();            // character that the running cup entry names as its boss, -1 none
bool ApRace_HasOwnDifficulty();  // the entry's, not the race's

// Answered in ap/runtime/boss_attacks.cpp
const BossStep* ApBoss_OverrideScript();  // up to 15 steps; null for the game's own script
