// No seed has content of its own.
#include "ap/content/current_entry.h"

const ContentEntry* ApEntry_CurrentRaceEntry() { return nullptr; }
