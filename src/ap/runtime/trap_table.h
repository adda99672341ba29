// The properties of each trap. A trap without functions here has its effect in other code, which asks whether the trap runs (game/asks/traps.h).
#pragma once
#include "core/ids/item.h"

struct Driver;
struct GameState;

struct TrapMoment {
    GameState& game;
    Driver& kart;  // the first player's kart
};

struct TrapRun {     // what the effect functions of an active trap remember from frame to frame
    i32 clock = 0;   // ticks (960 a second) for which the trap has run, without pauses; some effects set the clock back
    i32 memory = 0;  // for the effect's own use; 0 at the start
    bool isDone = false;
};

// No function is called at the end, so code that depends on a trap asks in every frame whether the trap runs.
struct TrapEffect {
    void (*begin)(TrapRun& run, const TrapMoment& moment) = nullptr;  // also called when a second trap of the same kind renews the time
    void (*frame)(TrapRun& run, const TrapMoment& moment) = nullptr;  // called in every frame in which the player drives
};

enum class TrapTime { Chosen, Own, UntilDone };  // duration: the player's setting, `ownMs`, or until the effect sets `isDone`

struct TrapRow {
    const char *name, *word;  // word: name for debug_trap in ap-config.txt
    u32 contexts;             // TrapContext bits: where the trap may start
    TrapTime time;
    i32 ownMs, warningMs;
    bool refreshes;  // true: another trap of this kind only renews the time of the running one
    i32 group;       // two traps of one group never run together; 0: no group
    u32 needs;       // TrapFeature that the trap needs before it can start; 0: none
    TrapEffect effect;
};
const TrapRow& Trap_Row(i32 trap);
i32 Trap_OfItem(i64 item);  // -1: the item is no trap
