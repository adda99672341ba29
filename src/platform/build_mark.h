// Distinguishes two builds of the program that have the same version.
#pragma once
#include <cstdint>

std::uint64_t Plat_BuildMark();
