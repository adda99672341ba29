// Targets for the autopilot, which otherwise follows lanes: crystals, weapon crates and rivals in an arena, letters in a VEK Challenge.
#pragma once
#include "game/engine/math_types.h"

struct Driver;

struct ArenaAim {
    bool found, fires;
    LVec3 place;  // position of the target, in world units
};
ArenaAim ArenaPilot_Aim(const Driver& kart, const LVec3& before);  // before: the `place` that the last call returned; the kart prefers to keep that target
ArenaAim ArenaPilot_AimAtLetter(const Driver& kart);               // only finds a letter close ahead that the player still lacks
