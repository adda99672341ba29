// Packages that wait to be installed, and refused files and folders, each with the reason.
#pragma once
#include "tracks/refused_file.h"
#include <vector>

struct PackageInbox {
    std::vector<std::string> folders;  // folders that are to be installed or refused; an installation leaves them in the inbox
    std::vector<RefusedFile> refused;
};
PackageInbox PackageInbox_List(const std::string& assets);
// explains to the player why the package in this folder of the inbox couldn't be installed
RefusedFile PackageInbox_Refuse(const std::string& assets, const std::string& folder, const std::exception& failure);
