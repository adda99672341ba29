// The libraries that this program uses, with their versions, for reports.
#pragma once
#include <string>

std::string Libraries_Versions();
