// Nothing hurts a kart yet.
#include "game/world/hits.h"

int Kart_ApplyHit(Driver*, i32, Driver*, i32) { return 0; }
int Kart_IsHitAbsorbed(Driver*, GameState&) { return 0; }
