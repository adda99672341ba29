// Limits the number of dropped weapons on a track.
#pragma once
#include "core/types.h"

struct Driver;
struct DroppedWeapon;
struct GameState;
struct Instance;

void HomingList_Reset(GameState& game);  // call when a race starts; also empties RaceProgress
void SlotPool_Acquire(DroppedWeapon* weapon);
void SlotPool_Release(DroppedWeapon* weapon);                 // a weapon that is still on the track is then destroyed
void SlotPool_Fill(DroppedWeapon* weapon, Instance* object);  // in a boss race, notes where a computer kart dropped the weapon
// Destroys the weapons that the driver dropped at least half a lap ago. total: way since the start, in the unit of lapLength.
void SlotPool_ReleaseLeftBehind(const Driver& driver, i64 total, i32 lapLength);
