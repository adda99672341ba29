// Replaces the game's praise for a reward by a text about the multiworld's item at that check.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

// "HAVE A BLUE KEY." or "HAVE ANN'S BLUE KEY.", at most 35 characters. Empty if a name is unknown; then the game's own text is shown.
std::string ApText_BuildHavePhrase(std::string_view item, std::string_view player, bool isOwn);
std::string ApText_RewardTextForLocation(i64 location);  // also empty without a seed
