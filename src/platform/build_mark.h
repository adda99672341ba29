// A number that differs between builds of the program. Save states contain this number, since only the build that has made a state can load it.
#pragma once
#include <cstdint>

std::uint64_t Plat_BuildMark();
