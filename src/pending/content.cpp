// No seed has content of its own.
#include "game/asks/level_entry.h"

const ContentEntry* ApEntry_CurrentRaceEntry() { return nullptr; }
