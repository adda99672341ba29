// Packages in <assets>/tracks/inbox/ that wait to be installed, and anything there or among the installed packages that is no package.
#pragma once
#include "tracks/refused_file.h"
#include <vector>

struct PackageInbox {
    std::vector<std::string> pins;  // pins of packages that aren't installed yet. Their folders stay in the inbox
    std::vector<RefusedFile> refused;
};
PackageInbox PackageInbox_List(const std::string& assets);
RefusedFile PackageInbox_Refuse(const std::string& assets, const std::string& pin, const std::exception& failure);  // explains a failed installation
