// Crates and potions that karts drop.
#pragma once
#include "game/engine/driver.h"

struct DroppedWeapon;

// thrown: ahead of the kart, not behind
void Kart_DropCrate(Driver& driver, bool thrown);
void Kart_DropPotion(Driver& driver, bool thrown);

// `Crate_Update` is also for potions on the track.
void Crate_Update(Thread* thread);
void Potion_Fly(Thread* thread);
void TntOnHead_Fall(Thread* thread);
void TntOnHead_Tick(Thread* thread);
void Tnt_ThrownOff(Thread* thread);

void LevelExplosive_Birth(Instance* place);  // turns a crate of the level into one that works like a dropped crate; only in crystal challenges

void Explosive_Detonate(Thread* thread);  // a crate explodes and hits karts in reach; a potion shatters and hits no kart

// A copy of a weapon that a fast player has just dropped, visible for a moment.
void Kart_BirthFollower(Driver* driver, Thread* weapon);
void Follower_Update(Thread* thread);
