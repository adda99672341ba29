// Explosions: what is seen of them, and whom they reach.
#pragma once
#include "game/engine/thread.h"

struct DroppedWeapon;

Thread* Weapon_BirthExplosion(const Instance& place);  // of a crate, for the eyes only; null when the pools are empty
void Explosive_Blast(const Instance& crate);           // of a TNT or Nitro crate
void Explosion_Spawn(const Instance& shot);            // of a bomb, missile or thrown shield
void Potion_Shatter(const Instance& potion);

// What an explosion does to a thread in its reach: karts are hit, explosives go off, too.
void Explosion_OnContact(Thread* explosion, Thread* other);
// Crates, doors and whatever else of the level feels a weapon. The query's owner is the weapon's thread.
void Weapon_TouchInstance(Instance* instance, CollQuery* query);
