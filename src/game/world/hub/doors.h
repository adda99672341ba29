// Doors between the hubs, which open for a player with enough keys.
#pragma once
#include "game/engine/thread.h"

bool Door_StandsOpen(const Instance& instance);
bool Door_OnCollide(Instance* instance, Thread* toucher, CollQuery* query);  // true: the open door lets karts through
void Door_Birth(Instance* instance);                                         // the instance's name ends with the door's number, as in "door#4"
