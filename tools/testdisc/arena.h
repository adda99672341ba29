// Makes the ground of an open field from a map with a letter for each square: '.' the lower level, 'H' the upper level, '#' a block to hide behind, '>' '<' 'v'
// '^' ramps that rise in the direction of the arrow, and 'a' 'b' 'c' 'd' slopes at the corners of an upper level: upper left, upper right, lower left and lower
// right.
#pragma once
#include "ground.h"
#include <span>
#include <string_view>

using ArenaMap = std::span<const std::string_view>;  // rows towards z, letters towards x; the middle of the map is the middle of the field

inline constexpr double ArenaSquare = 1024;
double Arena_Height(ArenaMap map, const Vec& at);
void Arena_Pave(Ground& ground, ArenaMap map, Surface field, u32 floorFlags, u32 wallFlags);
