// Changes to the installed racers, with the lists of the game and its menus.
#pragma once
#include "tracks/registry/racer_store.h"

void RacerPackages_Changed();                                   // call after a racer was installed or switched on or off
std::string RacerPackages_Remove(const InstalledRacer& racer);  // also deletes the files; returns the line for the player
