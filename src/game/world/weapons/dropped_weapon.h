// Crates and potions that karts leave on the track, and TNT crates on drivers' heads.
#pragma once
#include "game/engine/driver.h"

struct DroppedWeapon;

// drops TNT, or Nitro if the kart is juiced. thrown: ahead of the kart, not behind; withFollower: also calls Kart_BirthFollower
void Kart_DropCrate(Driver& driver, bool thrown, bool withFollower);
void Kart_DropPotion(Driver& driver, bool thrown, bool withFollower);

// Each is the Thread::update of a weapon in one situation. Crate_Update is also for potions that lie on the track.
void Crate_Update(Thread* thread);
void Potion_Fly(Thread* thread);
void TntOnHead_Fall(Thread* thread);
void TntOnHead_Tick(Thread* thread);
void Tnt_ThrownOff(Thread* thread);

void LevelExplosive_Birth(Instance* place);  // turns a crate of the level into one that works like a dropped crate; only in crystal challenges

void Explosive_Detonate(Thread* thread);  // a crate explodes and hits karts in reach; a potion only shatters

// A copy of a weapon that a fast player has just dropped. The copy is visible for a moment, half-way between the player and the weapon's place.
void Kart_BirthFollower(Driver* driver, Thread* weapon);
void Follower_Update(Thread* thread);
