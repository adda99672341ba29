// Best times, ghosts and recorded races lie in folders of their own. A report has copies of them, and the run that plays it works on copies of
// those: it reads and writes what the recorded one did, and the player's own stay as they are. Recorded races go with their ghosts, which a run that is
// recorded has on cards of its own.
#pragma once
#include <string>

std::string RunFolder(const std::string& name);   // "records", "custom-records" or "replays": where it lies now
void RunFolders_Keep(const std::string& report);  // a recording begins
bool RunFolders_Enter(const std::string& report);
void RunFolders_Leave();
