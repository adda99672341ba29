// The gate of teeth on a castle's road.
#pragma once
#include "game/engine/thread.h"

struct TeethObject {
    i16 direction;  // 1 opens, -1 closes, 0 doesn't move
    i16 hold;       // ticks until the open gate closes
    u32 spare;
};
static_assert(sizeof(TeethObject) == 8);

void Teeth_Open(Instance* teeth);
void Teeth_Update(Thread* thread);
// Opens the gate for a player's kart with a mask, except in relic races. Always true for players' karts: at the closed gate, a block of the level stops them.
bool Teeth_OnCollide(Instance* teeth, Thread* toucher, CollQuery* query);
