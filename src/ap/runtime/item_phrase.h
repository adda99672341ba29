// Sentences about the item at a check.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

// "HAVE A BLUE KEY." or "HAVE ANN'S BLUE KEY.", at most 35 characters. Empty: a name is unknown.
std::string ApText_BuildHavePhrase(std::string_view item, std::string_view player, bool isOwn);
// For example "HAVE ANN'S RED GEM."; empty without a seed, for the player's own Keys, and if a name is unknown.
std::string ApText_RewardTextForLocation(i64 location);
// Like `ApText_RewardTextForLocation`, but not empty for the player's own Keys.
std::string ApText_PodiumTextForLocation(i64 location);
