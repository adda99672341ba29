// What a seed changes of bosses and of their weapons.
#pragma once
#include "core/types.h"

struct BossStep;

i32 ApRace_CupBoss();                     // character that the running cup entry names as its boss, -1 none
bool ApRace_HasOwnDifficulty();           // the entry's, not the race's
const BossStep* ApBoss_OverrideScript();  // up to 15 steps; null for the game's own script
