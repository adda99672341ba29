// Doors between the hubs: two wings that turn open, with a little ceremony, for a player who holds enough keys.
#pragma once
#include "game/engine/thread.h"

bool Door_StandsOpen(const Instance& instance);
bool Door_OnCollide(Instance* instance, Thread* toucher, CollQuery* query);  // an open one lets karts through
void Door_Birth(Instance* instance);                                         // of the level: named "door#" and the number within the hub
