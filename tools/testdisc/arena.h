// Makes an open field from a map of letters: '.' low, 'H' high, '#' a block, '>' '<' 'v' '^' ramps, 'a' to 'd' slopes at corners.
#pragma once
#include "ground.h"
#include <span>
#include <string_view>

using ArenaMap = std::span<const std::string_view>;  // rows towards z, letters towards x; the middle of the map is the middle of the field

inline constexpr double ArenaSquare = 1024;
double Arena_Height(ArenaMap map, const Vec& at);
void Arena_Pave(Ground& ground, ArenaMap map, Surface field, u32 floorFlags, u32 wallFlags);
