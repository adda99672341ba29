// Where the game would praise the player with a text of its own, it tells what the multiworld has put there instead.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

// "HAVE A BLUE KEY." or "HAVE ANN'S BLUE KEY.", at most 35 characters. Empty: a name is not known, and the game's own text stays.
std::string ApText_BuildHavePhrase(std::string_view item, std::string_view player, bool isOwn);
std::string ApText_RewardTextForLocation(i64 location);  // empty without a seed, too
