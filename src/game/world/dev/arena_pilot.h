// Targets for the autopilot, which otherwise follows lanes: crystals, weapon crates and rivals in an arena, letters in a VEK Challenge.
#pragma once
#include "game/engine/math_types.h"

struct Driver;

struct ArenaAim {
    bool found, fires;
    LVec3 place;  // world units
};
ArenaAim ArenaPilot_Aim(const Driver& kart, const LVec3& before);  // before: the target of the last call
ArenaAim ArenaPilot_AimAtLetter(const Driver& kart);               // a letter close ahead that the player lacks
