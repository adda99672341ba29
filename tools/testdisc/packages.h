// Custom tracks as players install them: courses of the disc and one that is on no disc, two of them with a song of their own.
#pragma once
#include <string>

void Packages_Write(const std::string& folder);  // each into a folder named by its pin
