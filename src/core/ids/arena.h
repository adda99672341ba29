// Time limits of the crystal challenges.
#pragma once
#include "core/ids/level.h"

namespace ids {
// In ticks, from BlastYard to CellarWorks.
inline constexpr std::array<int, 7> CrystalTicks{115200, 81600, 62400, 79680, 86400, 76800, 48000};
static_assert(Level::BlastYard + CrystalTicks.size() - 1 == Level::CellarWorks);
}  // namespace ids
