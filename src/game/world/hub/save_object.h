// The place in a hub where the adventure is saved: the player stops before it.
#pragma once
#include "game/engine/instance.h"

void SaveObject_Birth(Instance* instance);
