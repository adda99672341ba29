// Where the autopilot drives in an arena, which has no lanes: to crystals, to crates with weapons, and with one of them to a rival.
#pragma once
#include "game/engine/math_types.h"

struct Driver;

struct ArenaAim {
    bool found, fires;
    LVec3 place;  // world
};
ArenaAim ArenaPilot_Aim(const Driver& kart, const LVec3& before);  // before: the place of its last answer
ArenaAim ArenaPilot_AimAtLetter(const Driver& kart);               // in a VEK Challenge, when one that he lacks lies shortly before him
