// Which libraries this program is made of: what stands in a report that somebody sends.
#pragma once
#include <string>

std::string Libraries_Versions();
