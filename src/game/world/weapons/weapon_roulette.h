// The weapon from a crate: icons change for a while until one stays. Karts further behind get better weapons.
#pragma once
#include "core/ids/sound.h"
#include "game/engine/driver.h"

void Roulette_Give(Driver& driver, i32 weapon, i32 sound = ids::Sound::Notice);  // gives the weapon without a roulette, if the slot is empty
void Roulette_Start(Driver& driver);                                             // does nothing unless the slot is empty
void Roulette_Update(Driver& driver);                                            // call once a frame
void Roulette_Hold(Driver& driver);                                              // replaces the driver's weapon, if any, by a roulette that turns for a moment
void Roulette_Stop(Driver& driver);                                              // the next Roulette_Update ends the roulette

i32 Weapon_Roulette(const Driver& driver, i32 roll);  // weapon for a roll of 0 to 199
