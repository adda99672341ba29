// Installed racers as the game and its menus see them.
#pragma once
#include "tracks/registry/racer_store.h"

void RacerPackages_Changed();                                   // somebody was installed or switched on or off
std::string RacerPackages_Remove(const InstalledRacer& racer);  // with his files; the line for the player
