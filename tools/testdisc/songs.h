// The tunes. Each bank has the tune of its levels, and those of the two masks.
#pragma once
#include "payload.h"

enum class Tune { Meadow, Canyon, City, Islands, Count };
Blob Songs_Bank(Tune tune);
