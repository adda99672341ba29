// The boxes of a seed on the track that is raced: each holds one check, which is sent when the player breaks it. They are put up anew at every start, after
// a restored state, and whenever the seed or its places change.
#pragma once
#include "core/types.h"

// The extra boxes of a level that belongs to a boss or a Gem Cup may be seen, but not taken, until the track's own pad is open.
enum class BoxAccess { NoBoxes, Open, Closed };
BoxAccess ApBox_PadAccess();

void ApBox_Clear();  // the author puts up his own
