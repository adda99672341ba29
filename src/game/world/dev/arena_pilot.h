// Chooses the autopilot's targets. An arena has no lanes: there it drives at crystals or weapon crates, and at rivals once the kart has a weapon.
#pragma once
#include "game/engine/math_types.h"

struct Driver;

struct ArenaAim {
    bool found, fires;
    LVec3 place;  // world units
};
ArenaAim ArenaPilot_Aim(const Driver& kart, const LVec3& before);  // before: the target of the last call
ArenaAim ArenaPilot_AimAtLetter(const Driver& kart);               // in a VEK Challenge: a letter close ahead that the player lacks
