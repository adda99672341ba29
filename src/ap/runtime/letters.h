// Letters that a seed hands out as items: who has not received one can't take it, and can't win the VEK Challenge that asks for it.
#pragma once
#include "core/types.h"
#include <string>

std::string ApLetter_StillToCome(i64 location);  // "NEEDS LETTERS V, K" for a challenge or a letter; empty when they are there or not asked for
