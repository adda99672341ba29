// The multiworld takes no notice of weapons yet, and gives none.
#include "game/asks/checks.h"
#include "game/asks/kart_limits.h"
#include "game/asks/race_field.h"

i32 ApCup_CurrentIndex() { return -1; }
i32 ApItemsanity_Roulette(Driver*, i32 weapon, i32) { return weapon; }
