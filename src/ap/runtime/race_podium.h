// The podium of a race: its checks for places.
#pragma once
#include "ap/runtime/checks.h"

struct RacePodium {
    i32 track = -1;  // number from CheckTrack; -1: the race has no podium
    PodiumIds ids = NoPodium;
};
RacePodium RacePodium_Current();  // podium of the current race; without checks where places don't count, for example against bosses
