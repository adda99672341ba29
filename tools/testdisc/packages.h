// Makes packages of three custom tracks for tests, two of them with a song of their own.
#pragma once
#include <string>

void Packages_Write(const std::string& folder);  // writes each package into a folder of its own, named by the digest of its manifest
