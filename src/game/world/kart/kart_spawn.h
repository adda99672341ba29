// Where karts stand when a level begins or is started anew.
#pragma once
#include "game/engine/driver.h"

namespace SpawnFlag {
inline constexpr u32 LevelStart = 1;  // the level chooses the place; else the kart goes back to its place on the grid
inline constexpr u32 NewRace = 2;     // nothing of the race before stays: weapons, boosts, laps
}  // namespace SpawnFlag

void Kart_PlaceAtSpawn(Driver& driver, u32 flags, i32 height);                    // height: over the ground
void Kart_PutBack(Driver& driver, const LVec3& position, const SVec3& rotation);  // where it stood before
void Kart_PlaceAiAtSpawn(Driver& driver);                                         // at its start place, and on the nearest frame of its lane
void Kart_ResetAllSpawns(u32 flags);

// Every kart at its start and the countdown before it, except in scenes. Restart: sounds and songs of the level end, too.
