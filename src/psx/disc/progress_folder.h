// Folders for the player's progress. The test disc has other tracks, so its progress has a folder of its own.
#pragma once
#include <string>

std::string Progress_Folder(const std::string& name);             // `name`, or test-disc/`name` for the test disc. Call only after the disc was chosen.
std::string Progress_FolderOfOtherDisc(const std::string& name);  // for the disc that isn't played: the test disc or the player's own
