// Copies of the memory cards. While a replay is recorded or played, the game uses a copy in place of the player's own cards.
#pragma once
#include <string>

// Copies the saved games and ghosts of both cards into `destination`, after deleting what was there. source: empty for the player's real cards; a missing
// folder makes an empty copy. False if the copy failed.
bool MemCard_CloneFolder(const std::string& source, const std::string& destination);
bool MemCard_RemoveSandbox(const std::string& path);  // removes a copy and everything in it; refuses the real cards
