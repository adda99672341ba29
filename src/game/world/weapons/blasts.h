// Explosions: how they look, and which karts and objects they reach.
#pragma once
#include "game/engine/thread.h"

struct DroppedWeapon;

Thread* Weapon_BirthExplosion(const Instance& place);  // an explosion that hits nothing; null if a pool is empty or the level lacks the model
void Explosive_Blast(const Instance& crate);           // explosion of a TNT or Nitro crate, which hits karts and objects in reach
void Explosion_Spawn(const Instance& shot);  // explosion of a bomb, missile or thrown shield, which hits karts and objects in reach, but not the shooter
void Potion_Shatter(const Instance& potion);

// The effect of an explosion on a thread in reach: a kart is hit, another weapon may be destroyed.
void Explosion_OnContact(Thread* explosion, Thread* other);
// Lets crates, doors and other objects of the level react to a weapon. The query's owner is the weapon's thread.
void Weapon_TouchInstance(Instance* instance, CollQuery* query);
