// What karts collect: weapon crates, fruit, letters, crystals and the time crates of relic races.
#pragma once
#include "game/engine/thread.h"

struct Driver;

struct BreakableObject {  // of all crates
    i32 broken;           // counts down from 30 after the break
    i32 wasHit;
};
static_assert(sizeof(BreakableObject) == 8);

// Thread::touch of their threads. 1 when the touch was theirs.
ThreadTouch Crate_TouchCheck, FruitCrate_TouchCheck, Fruit_TouchCheck, TimeCrate_OnHit, Crystal_TouchCheck;

void Crate_GrowBack(Thread* thread);  // update of weapon and fruit crates

inline constexpr char AddedCrystalName[] = "ap-crystal";  // that the level did not bring
void Crystal_Birth(Instance* instance);

inline constexpr i32 CratePopupFrames = 10;                   // of 1/30 s: the seconds that fly up
void Pickup_NotePlace(Driver& racer, const Instance& taken);  // on his screen: from there it flies to its counter

inline constexpr u32 WeaponCrateSplinters = 0x0FAFAFA0;
void Crate_Burst(const Instance& crate, u32 colour);  // what is seen and heard of a break
