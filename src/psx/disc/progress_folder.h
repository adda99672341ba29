// Folders for the player's progress, for example saved games and ghosts. The test disc that `run` makes has other tracks, so progress on that disc has a folder
// of its own.
#pragma once
#include <string>

std::string Progress_Folder(const std::string& name);             // `name`; for the test disc, folder `name` in test-disc. Call only after the disc was chosen
std::string Progress_FolderOfOtherDisc(const std::string& name);  // like Progress_Folder, but for the disc that isn't played: the test disc or the player's own
