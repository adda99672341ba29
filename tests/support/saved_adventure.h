// Creates and reads adventures on the memory card of a play folder.
#pragma once
#include "game/engine/cards/progress.h"
#include "tests/support/play_folder.h"

bool Adventure_Has(const AdventureProfile& profile, int rewardBit);
// Saves an adventure in which the first boss is beaten. `hintsHeard`: no hint of the mask interrupts the test.
void Adventure_Save(const PlayFolder& play, bool hintsHeard = true);
AdventureProfile Adventure_Read(const PlayFolder& play, int slot = 0);
void Adventure_BindRoom(const PlayFolder& play, const std::string& server, const std::string& player);  // the first adventure joins this room when loaded
