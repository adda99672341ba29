// What lies in wait on a track: machines, fire and beasts that hurt karts.
#pragma once
#include "game/engine/object_transform.h"
#include "game/engine/thread.h"

// The first player's kart, else computer-driven kart, else dropped weapon in reach. One of them a frame is enough.
struct HazardHit {
    i32 kind;        // HitKind
    i32 sound = -1;  // when a player's kart begins to spin by it
    bool mines = true;
    i32 voiceLine = -1;  // with the sound
};
void Hazard_HitNear(Thread* hazard, u32 radiusSquared, const HazardHit& hit);
void Hazard_HitInBox(Thread* hazard, const LocalBox& box, const HazardHit& hit);
void Hazard_TouchMine(Thread* hazard, Instance* mine);

using LevelBirth = void(Instance*);
LevelBirth PathRider_Birth, Fireball_Birth, FlameJet_Birth, PathCart_Birth, RollingPath_Birth;  // machines
LevelBirth Plant_Birth;
LevelBirth Seal_Birth, Spider_Birth, Armadillo_Birth, Orca_Birth, Turtle_Birth, Blade_Birth;  // creatures

bool Turtle_OnCollide(Instance* turtle, Thread* toucher, CollQuery* query);
