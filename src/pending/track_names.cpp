// No seed gives a race another name.
#include "game/world/track_names.h"

i32 ApCup_CurrentIndex() { return -1; }
const char* ApCup_CupName() { return nullptr; }
const char* Hud_CurrentCustomTitle() { return nullptr; }
