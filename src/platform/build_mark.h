// A number that distinguishes builds of the program with the same version.
#pragma once
#include <cstdint>

std::uint64_t Plat_BuildMark();
