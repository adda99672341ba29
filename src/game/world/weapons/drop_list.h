// Limits the number of dropped weapons on a track: when the list is full, the oldest weapon explodes. The records are in weapon_objects.h.
#pragma once
#include "core/types.h"

struct Driver;
struct DroppedWeapon;
struct GameState;
struct Instance;

void HomingList_Reset(GameState& game);  // call when a race starts; also forgets how far each kart has driven
void SlotPool_Acquire(DroppedWeapon* weapon);
void SlotPool_Release(DroppedWeapon* weapon);                 // frees the weapon's place in the list; a weapon that is still on the track then explodes
void SlotPool_Fill(DroppedWeapon* weapon, Instance* object);  // in a boss race, notes where a computer kart dropped the weapon
// Blows up the weapons that the driver dropped at least half a lap ago. total: how far the driver has come since the start, in the same unit as lapLength.
void SlotPool_ReleaseLeftBehind(const Driver& driver, i64 total, i32 lapLength);
