// Checks the pointers to the icons and icon groups of a level or a pack of karts.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

// Call after `roles` has all parts that the game writes to: lists of icons in such a part are rejected.
void IconGate_Pass(const LevelData& file, WordRoles& roles, ConsolePtr<IconHeader>& icons);
