// Removes installed racers, and updates the game's list of racers after a change.
#pragma once
#include "tracks/registry/racer_store.h"

// call after a racer was installed, switched on or switched off
void RacerPackages_Changed();
// deletes the racer's files; returns a text for the player: "Removed." or the reason for a failure
std::string RacerPackages_Remove(const InstalledRacer& racer);
