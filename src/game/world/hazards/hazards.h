// Objects of the tracks that move or burn by themselves, for example mine carts, animals and a plant.
#pragma once
#include "game/engine/object_transform.h"
#include "game/engine/thread.h"

// What a hazard does to the one thing that it hits in a frame: a player's kart in reach, else a computer kart, else (with `mines`) a dropped weapon.
struct HazardHit {
    i32 kind;        // HitKind
    i32 sound = -1;  // played when a player's kart is hit that doesn't spin yet; -1: none
    bool mines = true;
    i32 voiceLine = -1;  // VoiceLine that is said with `sound`; -1: none
};
void Hazard_HitNear(Thread* hazard, u32 radiusSquared, const HazardHit& hit);
void Hazard_HitInBox(Thread* hazard, const LocalBox& box, const HazardHit& hit);
void Hazard_TouchMine(Thread* hazard, Instance* mine);

using LevelBirth = void(Instance*);
LevelBirth PathRider_Birth, Fireball_Birth, FlameJet_Birth, PathCart_Birth, RollingPath_Birth;
LevelBirth Plant_Birth;
LevelBirth Seal_Birth, Spider_Birth, Armadillo_Birth, Orca_Birth, Turtle_Birth, Blade_Birth;

bool Turtle_OnCollide(Instance* turtle, Thread* toucher, CollQuery* query);
