// What the multiworld notes of a race.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

void ApCheck_LapCompleted(GameState& game, Driver& kart, u32 flags);  // flags: GameMode
void ApCap_NoteWeaponUse(const Driver& driver, i32 weapon);
void ItemSanity_NoteWeaponUse(const Driver& driver, i32 weapon);
