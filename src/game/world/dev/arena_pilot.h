// Chooses targets for the autopilot, for example crystals in an arena.
#pragma once
#include "game/engine/math_types.h"

struct Driver;

struct ArenaAim {
    bool found, fires;
    LVec3 place;  // in world units
};
ArenaAim ArenaPilot_Aim(const Driver& kart, const LVec3& before);  // before: the `place` that the last call returned; the kart prefers to keep that target
ArenaAim ArenaPilot_AimAtLetter(const Driver& kart);               // only finds a letter close ahead that the player still lacks
