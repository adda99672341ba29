// Numbers of the pads in the hubs.
#pragma once
#include "core/ids/level.h"

namespace ids {

// A pad usually has the number of the level behind it. The pads below lead elsewhere. A seed may put other races behind a pad, but the number stays.
namespace PadNumber {
inline constexpr int GemCup0 = 100, FifthGemCup = 104;
inline constexpr int Vortex = DestinationVortex;
inline constexpr int PoolCup0 = 200;  // + number of a cup that only a seed has, wherever the cup's pad is
inline constexpr int Garage0 = 1000;  // + BossId
}  // namespace PadNumber

}  // namespace ids
