// Which places on the podium of a race are checks.
#pragma once
#include "ap/runtime/checks.h"

struct RacePodium {
    i32 track = -1;  // CheckTrack, for the log
    PodiumIds ids = NoPodium;
};
RacePodium RacePodium_Current();  // of the race that is driven; none in races against the clock and against bosses
