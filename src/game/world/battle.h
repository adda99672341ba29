// Points and lives of a battle.
#pragma once

struct Driver;

void Battle_ScoreHit(Driver* attacker, Driver* victim);  // may end the battle
