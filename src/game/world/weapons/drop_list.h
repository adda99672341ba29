// The places of dropped weapons: how many may lie on a track. When there is none left, the oldest weapon goes. Their records are in weapon_objects.h.
#pragma once
#include "core/types.h"

struct Driver;
struct DroppedWeapon;
struct GameState;
struct Instance;

void HomingList_Reset(GameState& game);  // at the start of a race; forgets how far the karts have come, too
void SlotPool_Acquire(DroppedWeapon* weapon);
void SlotPool_Release(DroppedWeapon* weapon);                                     // it goes off
void SlotPool_Fill(DroppedWeapon* weapon, Instance* object);                      // notes where its owner dropped it
void SlotPool_ReleaseLeftBehind(const Driver& driver, i64 total, i32 lapLength);  // what he dropped half a lap ago; total: his way so far
