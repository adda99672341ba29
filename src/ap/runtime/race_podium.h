// Which places in a race are checks.
#pragma once
#include "ap/runtime/checks.h"

struct RacePodium {
    i32 track = -1;  // CheckTrack, for the log
    PodiumIds ids = NoPodium;
};
RacePodium RacePodium_Current();  // podium of the current race; empty for races against the clock and against bosses
