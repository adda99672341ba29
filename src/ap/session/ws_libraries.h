// Versions of libraries that this program uses.
#pragma once
#include <string>

std::string Libraries_Versions();
