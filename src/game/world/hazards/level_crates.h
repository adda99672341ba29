// Crates, fruit and crystals, which karts collect.
#pragma once
#include "game/engine/thread.h"

struct Driver;

struct BreakableObject {  // thread object of weapon, fruit and time crates
    i32 broken;           // 0: whole; 1: the crate grows back; above 1: frames until then, but a time crate stays broken
    i32 wasHit;
};
static_assert(sizeof(BreakableObject) == 8);

ThreadTouch Crate_TouchCheck, FruitCrate_TouchCheck, Fruit_TouchCheck, TimeCrate_OnHit, Crystal_TouchCheck;

void Crate_GrowBack(Thread* thread);  // Thread::update of weapon and fruit crates

inline constexpr char AddedCrystalName[] = "ap-crystal";  // name of the crystals that are added to a level for a seed
void Crystal_Birth(Instance* instance);

inline constexpr i32 CratePopupFrames = 10;                   // how long the seconds won by a time crate are shown, in 1/30 s
void Pickup_NotePlace(Driver& racer, const Instance& taken);  // notes where `taken` is on the player's screen; its number or picture first appears there

inline constexpr u32 WeaponCrateSplinters = 0x0FAFAFA0;
void Crate_Burst(const Instance& crate, u32 colour);  // shows splinters and plays the sound, but doesn't hide the crate
