// The weapon that a crate gives: icons turn for a while, then one stays. Who is behind gets the better ones.
#pragma once
#include "core/ids/sound.h"
#include "game/engine/driver.h"

void Roulette_Give(Driver& driver, i32 weapon, i32 sound = ids::Sound::Notice);  // without a turn, when the slot is empty
void Roulette_Start(Driver& driver);                                             // nothing while it holds a weapon
void Roulette_Update(Driver& driver);                                            // once a frame
void Roulette_Hold(Driver& driver);                                              // turns on
void Roulette_Stop(Driver& driver);                                              // comes to its end at once

i32 Weapon_Roulette(const Driver& driver, i32 roll);  // Weapon for a roll of 0 to 199
