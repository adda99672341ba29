// The tunes. Each bank has the tune of its levels, and those of the two masks.
#pragma once
#include "payload.h"

enum class Tune { Meadow, Canyon, City, Islands, Count, Traveller = Count };  // Traveller is not on the disc; custom tracks have it
Blob Songs_Bank(Tune tune, u16 firstSample = 0);                              // firstSample: number of the bank's first sample
