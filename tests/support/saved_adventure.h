// Creates and reads adventures on the memory card of a play folder.
#pragma once
#include "game/engine/cards/progress.h"
#include "tests/support/play_folder.h"

bool Adventure_Has(const AdventureProfile& profile, int rewardBit);
// Saves a player who has the key of the first boss. Without `hintsHeard` the mask will talk to the player.
void Adventure_Save(const PlayFolder& play, bool hintsHeard = true);
AdventureProfile Adventure_Read(const PlayFolder& play, int slot = 0);
void Adventure_BindRoom(const PlayFolder& play, const std::string& server, const std::string& player);  // the first adventure joins this room when it is loaded
