// The roulette that chooses a weapon for a kart.
#pragma once
#include "core/ids/sound.h"
#include "game/engine/driver.h"

// does nothing if the driver has a weapon or a roulette
void Roulette_Give(Driver& driver, i32 weapon, i32 sound = ids::Sound::Notice);
void Roulette_Start(Driver& driver);   // does nothing if the driver has a weapon or a roulette
void Roulette_Update(Driver& driver);  // call once a frame for each player's kart
void Roulette_Hold(Driver& driver);    // also replaces a weapon; call in every frame for as long as the roulette shall turn
void Roulette_Stop(Driver& driver);    // the next `Roulette_Update` gives the weapon

i32 Weapon_Roulette(const Driver& driver, i32 roll);  // roll: 0 to 199
