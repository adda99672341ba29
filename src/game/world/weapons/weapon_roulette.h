// The weapon from a crate: icons change for a while until one stays. In races, karts further behind get better weapons.
#pragma once
#include "core/ids/sound.h"
#include "game/engine/driver.h"

// gives the weapon without a roulette; does nothing if the driver already has a weapon or a roulette
void Roulette_Give(Driver& driver, i32 weapon, i32 sound = ids::Sound::Notice);
void Roulette_Start(Driver& driver);   // does nothing if the driver already has a weapon or a roulette
void Roulette_Update(Driver& driver);  // call once a frame for each player's kart; gives the weapon when the roulette ends
void Roulette_Hold(Driver& driver);    // replaces the driver's weapon, if any, by a roulette; call in every frame for as long as the roulette shall turn
void Roulette_Stop(Driver& driver);    // ends a turning roulette: the next Roulette_Update gives the weapon

i32 Weapon_Roulette(const Driver& driver, i32 roll);  // the weapon that a roll of 0 to 199 gives at the driver's present place in the race
