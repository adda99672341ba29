// What there is to know of each trap: when it may come, how long it lasts, and what it does besides the bends that the game itself asks for
// (game/asks/traps.h).
#pragma once
#include "core/ids/item.h"

struct Driver;
struct GameState;

struct TrapMoment {
    GameState& game;
    Driver& kart;  // the first player's
};

struct TrapRun {          // of one trap while it is active
    i32 clock = 0;        // ticks since it began, or since its last step
    i32 memory = 0;       // the effect's own; 0 at its beginning
    bool isDone = false;  // of a trap that lasts until it has struck
};

// None has to undo anything: what bends the kart is asked for, and never kept.
struct TrapEffect {
    void (*begin)(TrapRun& run, const TrapMoment& moment) = nullptr;  // also when another one of its kind gives it new time
    void (*frame)(TrapRun& run, const TrapMoment& moment) = nullptr;  // while the player drives
};

enum class TrapTime { Chosen, Own, UntilDone };  // the player's setting, the row's, or until it has struck

struct TrapRow {
    const char *name, *word;  // word: of debug_trap in ap-config.txt
    u32 contexts;             // TrapContext, where it may come
    TrapTime time;
    i32 ownMs, warningMs;
    bool refreshes;  // a second one gives the first new time
    i32 group;       // two of one group never run together; 0 none
    u32 needs;       // TrapFeature that the race must offer; 0 none
    TrapEffect effect;
};
const TrapRow& Trap_Row(i32 trap);
i32 Trap_OfItem(i64 item);  // -1 none
