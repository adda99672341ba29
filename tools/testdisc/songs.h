// Makes song banks: a tune and the songs of the two masks.
#pragma once
#include "payload.h"

enum class Tune { Meadow, Canyon, City, Islands, Count, Traveller = Count };  // `Traveller`: for custom tracks, not on the disc
Blob Songs_Bank(Tune tune, u16 firstSample = 0);  // `firstSample`: number of the sample `ToneSoft`, after which the other samples follow
