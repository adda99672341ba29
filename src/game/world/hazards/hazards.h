// Dangers of a track that hurt karts: machines, fire and animals.
#pragma once
#include "game/engine/object_transform.h"
#include "game/engine/thread.h"

// A hazard hits the first player's kart in reach, else an AI kart, else a dropped weapon. It hits at most one of them in a frame.
struct HazardHit {
    i32 kind;        // HitKind
    i32 sound = -1;  // played when a player's kart begins to spin
    bool mines = true;
    i32 voiceLine = -1;  // goes with the sound
};
void Hazard_HitNear(Thread* hazard, u32 radiusSquared, const HazardHit& hit);
void Hazard_HitInBox(Thread* hazard, const LocalBox& box, const HazardHit& hit);
void Hazard_TouchMine(Thread* hazard, Instance* mine);

using LevelBirth = void(Instance*);
LevelBirth PathRider_Birth, Fireball_Birth, FlameJet_Birth, PathCart_Birth, RollingPath_Birth;  // machines
LevelBirth Plant_Birth;
LevelBirth Seal_Birth, Spider_Birth, Armadillo_Birth, Orca_Birth, Turtle_Birth, Blade_Birth;  // creatures

bool Turtle_OnCollide(Instance* turtle, Thread* toucher, CollQuery* query);
