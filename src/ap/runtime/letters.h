// The three letters of a VEK Challenge, which a seed can make checks and items.
#pragma once
#include "core/types.h"
#include <string>

std::string ApLetter_StillToCome(i64 location);  // for example "NEEDS LETTERS V, K"; empty: no letter is missing
