// Checks the pointers to the icons and icon groups of a level or a pack of karts. Where a disc has the number of groups, and whether a group has
// a table of its icons, follows from their shapes; afterwards the game finds everything in the order of IconHeader.
#pragma once
#include "game/engine/formats/level_data.h"
#include "game/engine/formats/word_roles.h"

// Data that the game writes while it runs has its roles already, so an icon that lies there is rejected.
void IconGate_Pass(const LevelData& file, WordRoles& roles, ConsolePtr<IconHeader>& icons);
