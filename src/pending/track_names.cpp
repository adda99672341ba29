// No seed gives a race another name.
#include "game/world/race/track_names.h"

const char* ApCup_CupName() { return nullptr; }
const char* Hud_CurrentCustomTitle() { return nullptr; }
