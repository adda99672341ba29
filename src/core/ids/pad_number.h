// Numbers of the pads in the hubs.
#pragma once
#include "core/ids/level.h"

namespace ids {

// In the game itself a pad has the number of the level behind it, and these lead elsewhere. A seed puts other races there, but the numbers stay.
namespace PadNumber {
inline constexpr int GemCup0 = 100, FifthGemCup = 104;
inline constexpr int Vortex = DestinationVortex;
inline constexpr int PoolCup0 = 200;  // of a cup that only a seed has, wherever its pad is
inline constexpr int Garage0 = 1000;  // + BossId
}  // namespace PadNumber

}  // namespace ids
