// Updates the karts of players in each frame.
#pragma once
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/game_state.h"

void Kart_DriverStep(Driver& driver);  // runs before the steps of the kart's state (Driver::steps)
void Kart_RunSteps(GameState& game);   // runs each step for all players' karts before the next step begins

template <class Do> void Kart_ForEachPlayer(GameState& game, Do&& act) {  // also for karts that the computer drives now
    for (Thread* thread = game.threadBuckets[ids::Bucket::Player].first; thread; thread = thread->sibling)
        if (!(thread->flags & ids::ThreadFlag::Dead)) act(thread, Thread_Object<Driver>(thread));
}
