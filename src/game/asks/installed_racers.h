// The racers that the player has installed.
#pragma once
#include "game/world/kart/custom_racers.h"

// Answered in tracks/registry/racer_packages.cpp
void RacerPackages_Load(std::vector<RacerEntry>& table);  // appends racers that aren't switched off; `table` never gets more than MostRacers
