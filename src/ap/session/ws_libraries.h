// Lists the libraries that this program uses, for reports.
#pragma once
#include <string>

std::string Libraries_Versions();
