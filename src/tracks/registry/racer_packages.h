// Removes installed racers, and updates the game's list of racers after a change.
#pragma once
#include "tracks/registry/racer_store.h"

void RacerPackages_Changed();                                   // call after a racer was installed or switched on or off
std::string RacerPackages_Remove(const InstalledRacer& racer);  // deletes the racer's files; returns the line for the player
