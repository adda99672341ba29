// No seed gives a cup another name.
#include "game/world/race/track_names.h"

const char* ApCup_CupName() { return nullptr; }
