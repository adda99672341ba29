// Copies of the memory cards, for recordings and replays.
#pragma once
#include <string>

// Deletes what was in `destination`. `source`: empty for the player's own cards; a missing folder makes an empty copy.
bool MemCard_CloneFolder(const std::string& source, const std::string& destination);
bool MemCard_RemoveSandbox(const std::string& path);  // refuses to remove the player's own cards
