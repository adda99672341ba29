// Nothing hurts a kart yet.
#include "game/world/hits.h"

int Kart_ApplyHit(Driver*, i32, Driver*, i32) { return 0; }
