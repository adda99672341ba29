// Icons and their groups, of a level or of a pack of karts. Only the way to them has to be sound. Where a disc tells how many groups there are,
// and whether a group has a table of its icons, is found out by their shape; the game sees the order of IconHeader.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

// What the game writes while it runs has its roles already: an icon that lies there is none.
void IconGate_Pass(const LevelData& file, WordRoles& roles, ConsolePtr<IconHeader>& icons);
