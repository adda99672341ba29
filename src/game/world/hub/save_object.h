// The save point of a hub.
#pragma once
#include "game/engine/instance.h"

void SaveObject_Birth(Instance* instance);
