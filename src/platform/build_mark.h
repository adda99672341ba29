// What tells two builds of the program apart that call themselves the same.
#pragma once
#include <cstdint>

std::uint64_t Plat_BuildMark();
