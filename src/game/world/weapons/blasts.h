// Explosions: how they look, and which karts and objects they reach.
#pragma once
#include "game/engine/thread.h"

struct DroppedWeapon;

Thread* Weapon_BirthExplosion(const Instance& place);  // an explosion that hits nothing; null if a pool is empty or the level lacks the model
void Explosive_Blast(const Instance& crate);           // crate: TNT or Nitro
void Explosion_Spawn(const Instance& shot);            // shot: a bomb, missile or thrown shield
void Potion_Shatter(const Instance& potion);

// The effect of an explosion on a thread in reach: a kart is hit, another weapon may be destroyed.
void Explosion_OnContact(Thread* explosion, Thread* other);
// Lets crates, doors and other objects of the level react to a weapon. The query's owner is the weapon's thread.
void Weapon_TouchInstance(Instance* instance, CollQuery* query);
