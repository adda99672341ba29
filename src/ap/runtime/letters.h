// Letters that are items of a seed. A letter that has not been received can't be collected, and a VEK Challenge that needs it can't be won.
#pragma once
#include "core/types.h"
#include <string>

std::string ApLetter_StillToCome(i64 location);  // for example "NEEDS LETTERS V, K" for a challenge or a letter; empty if nothing is missing
