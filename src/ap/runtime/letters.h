// The three letters that a player collects in a VEK Challenge. A seed can make each letter a check, and can let the player collect a letter only after its item
// was received.
#pragma once
#include "core/types.h"
#include <string>

std::string ApLetter_StillToCome(i64 location);  // letters whose items this check still requires, for example "NEEDS LETTERS V, K"; empty: none
