// Updates the karts of players in each frame. For computer karts see robot/robot.h.
#pragma once
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/game_state.h"

void Kart_DriverStep(Driver& driver);  // runs before the steps of the kart's state: cheats, roulette, a pending hit, a fired weapon
void Kart_RunSteps(GameState& game);   // runs Driver::steps for all players' karts: each step for every kart before the next step begins

template <class Do> void Kart_ForEachPlayer(GameState& game, Do&& act) {  // calls `act` for each player's kart, even if the computer drives it now
    for (Thread* thread = game.threadBuckets[ids::Bucket::Player].first; thread; thread = thread->sibling)
        if (!(thread->flags & ids::ThreadFlag::Dead)) act(thread, Thread_Object<Driver>(thread));
}
