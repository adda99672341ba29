// A blank comes whenever somebody waits for one.
#include "core/vsync.h"

#include "game/engine/game_globals.h"

int VSync_Wait(int mode) {
    static int blanks;
    if (mode < 0) return blanks;
    --Globals().vsyncCountdown;
    return ++blanks;
}
