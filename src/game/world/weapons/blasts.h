// Explosions, and what they hit.
#pragma once
#include "game/engine/thread.h"

struct DroppedWeapon;

Thread* Weapon_BirthExplosion(const Instance& place);  // hits nothing; null: a pool is empty, or the model is missing
void Explosive_Blast(const Instance& crate);           // explosion of a TNT or Nitro crate, which hits karts and objects in reach
void Explosion_Spawn(const Instance& shot);  // explosion of a bomb, missile or thrown shield, which hits karts and objects in reach, but not the shooter
void Potion_Shatter(const Instance& potion);

void Explosion_OnContact(Thread* explosion, Thread* other);
// Lets crates, doors and other objects of the level react to a weapon. The query's owner is the weapon's thread.
void Weapon_TouchInstance(Instance* instance, CollQuery* query);
