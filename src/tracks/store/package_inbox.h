// What waits in <assets>/tracks/inbox/ to be installed, and what lies there or among the installed packages and is no package.
#pragma once
#include "tracks/refused_file.h"
#include <vector>

struct PackageInbox {
    std::vector<std::string> pins;  // that are not installed yet. Their folders stay there for good
    std::vector<RefusedFile> refused;
};
PackageInbox PackageInbox_List(const std::string& assets);
RefusedFile PackageInbox_Refuse(const std::string& assets, const std::string& pin, const std::exception& failure);  // why its install has failed
