// Checks the pointers to the icons and icon groups of a level or a pack of karts. Discs differ in where they store the
// number of groups, and in whether a group has a pointer to the table of its icons or the table itself. The shape of the data shows both. Afterwards the
// groups are where IconHeader has them, and a group with the table itself has a count below 0.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

// Call after `roles` has all parts that the game writes to while it runs. Icons that lie in such a part are rejected.
void IconGate_Pass(const LevelData& file, WordRoles& roles, ConsolePtr<IconHeader>& icons);
