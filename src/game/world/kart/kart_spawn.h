// Puts karts on the grid, or in their place in a hub.
#pragma once
#include "game/engine/driver.h"

namespace SpawnFlag {
inline constexpr u32 LevelStart = 1;  // in a hub, looks for a better place than the grid, for example the pad of the last race
inline constexpr u32 NewRace = 2;     // clears weapons, fruit and laps of the last race
}  // namespace SpawnFlag

void Kart_PlaceAtSpawn(Driver& driver, u32 flags, i32 height);  // height: world units above the ground
// puts the kart back to where it stood before the hub was loaded again
void Kart_PutBack(Driver& driver, const LVec3& position, const SVec3& rotation);
void Kart_PlaceAiAtSpawn(Driver& driver);
void Kart_ResetAllSpawns(u32 flags);
