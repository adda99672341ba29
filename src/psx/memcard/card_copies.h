// Copies of the memory cards, for runs that must not change the player's own.
#pragma once
#include <string>

// The saved games of both cards into a new folder, from the real cards when the source is empty. A source that is missing makes an empty copy.
bool MemCard_CloneFolder(const std::string& source, const std::string& destination);
bool MemCard_RemoveSandbox(const std::string& path);  // with all that is in it; never the real cards
