// Packages in <assets>/tracks/inbox/ that wait to be installed, and all files in the folders for tracks that the game refuses.
#pragma once
#include "tracks/refused_file.h"
#include <vector>

struct PackageInbox {
    std::vector<std::string> folders;  // names of packages' folders that aren't installed yet. They stay in the inbox
    std::vector<RefusedFile> refused;
};
PackageInbox PackageInbox_List(const std::string& assets);
RefusedFile PackageInbox_Refuse(const std::string& assets, const std::string& folder, const std::exception& failure);  // explains a failed installation
