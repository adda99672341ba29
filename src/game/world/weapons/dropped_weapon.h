// Crates and potions that karts leave on the track, and a TNT crate that has jumped on a head.
#pragma once
#include "game/engine/driver.h"

struct DroppedWeapon;

void Kart_DropCrate(Driver& driver, bool thrown, bool withFollower);  // TNT, or Nitro with enough fruit
void Kart_DropPotion(Driver& driver, bool thrown, bool withFollower);

// Updates of their threads.
void Crate_Update(Thread* thread);
void Potion_Fly(Thread* thread);
void TntOnHead_Fall(Thread* thread);
void TntOnHead_Tick(Thread* thread);
void Tnt_ThrownOff(Thread* thread);

void LevelExplosive_Birth(Instance* place);  // those that stand in an arena lie there as if somebody had dropped them

void Explosive_Detonate(Thread* thread);  // a crate or potion goes off where it is

// The copy of what a fast driver has just dropped: it flies from him to its place.
void Kart_BirthFollower(Driver* driver, Thread* weapon);
void Follower_Update(Thread* thread);
