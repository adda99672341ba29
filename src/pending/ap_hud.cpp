// The race display has no seed to show.
#include "game/asks/seed_display.h"

const ApHudFacts& ApHud_Facts() {
    static constexpr ApHudFacts none;
    return none;
}
