// Numbers of the pads and garages in the hubs.
#pragma once
#include "core/ids/level.h"

namespace ids {

// A pad has the number of the level that it leads to without a seed. Gem cups, garages and the extra races of seeds have the numbers below.
namespace PadNumber {
inline constexpr int GemCup0 = 100, FifthGemCup = 104;
inline constexpr int Vortex = DestinationVortex;
inline constexpr int PoolCup0 = 200;  // 200 + number of a cup that only a seed has
inline constexpr int Garage0 = 1000;  // 1000 + BossId
}  // namespace PadNumber

}  // namespace ids
