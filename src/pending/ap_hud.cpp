// The race display has no seed to show.
#include "ap/runtime/ap_hud.h"

const ApHudFacts& ApHud_Facts() {
    static constexpr ApHudFacts none;
    return none;
}
i32 ApRelic_TargetTime(i32) { return 0; }
