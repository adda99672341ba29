// The three letters that a player collects in a VEK Challenge. In a seed each can be a check, and can also be an item: then the letter can be collected only
// after the item was received.
#pragma once
#include "core/types.h"
#include <string>

std::string ApLetter_StillToCome(i64 location);  // letters whose items this check still requires, for example "NEEDS LETTERS V, K"; empty: none
