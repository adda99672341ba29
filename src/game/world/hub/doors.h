// Doors between the hubs. Their two wings open, with a short scene, for a player who has enough keys.
#pragma once
#include "game/engine/thread.h"

bool Door_StandsOpen(const Instance& instance);
bool Door_OnCollide(Instance* instance, Thread* toucher, CollQuery* query);  // true: the open door lets karts through
void Door_Birth(Instance* instance);  // takes the door's number in the hub from the instance's name, for example "door#4"
