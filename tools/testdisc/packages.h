// Makes packages of custom tracks for tests.
#pragma once
#include <string>

void Packages_Write(const std::string& folder);  // writes each package into a folder named by the digest of its manifest
