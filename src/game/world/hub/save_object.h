// The save point of a hub: a player who stops in front of it can save the adventure.
#pragma once
#include "game/engine/instance.h"

void SaveObject_Birth(Instance* instance);
