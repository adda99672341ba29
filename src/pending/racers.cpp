// Everybody drives as a character of the game.
#include "game/world/racers.h"
#include "core/ids/character.h"
#include "game/engine/game_globals.h"

i32 Kart_StatsClassForDriver(i32, i32 standard) { return standard; }
bool Driver_HasHelperMask(i32 driverId) { return ids::info(ids::CharacterId(Globals().characterIds[driverId & 7] & 15)).helperMask; }
