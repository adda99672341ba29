// What the players' karts do in every frame.
#pragma once
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/game_state.h"

void Kart_DriverStep(Driver& driver);  // comes first: a hit that waits, a weapon that is to be used
void Kart_RunSteps(GameState& game);   // of all players; all karts take each step before one takes the next

template <class Do> void Kart_ForEachPlayer(GameState& game, Do&& act) {  // with its thread and its driver
    for (Thread* thread = game.threadBuckets[ids::Bucket::Player].first; thread; thread = thread->sibling)
        if (!(thread->flags & ids::ThreadFlag::Dead)) act(thread, Thread_Object<Driver>(thread));
}
