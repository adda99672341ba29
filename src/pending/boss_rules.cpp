// Bosses fight as the game has them.
#include "game/asks/boss_rules.h"
#include "game/world/weapons/boss_weapons.h"

i32 ApRace_CupBoss() { return -1; }
bool ApRace_HasOwnDifficulty() { return false; }
const BossStep* ApBoss_OverrideScript() { return nullptr; }
void ApBoss_NoteWeapon(i32) {}
