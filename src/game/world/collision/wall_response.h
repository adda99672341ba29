// What a kart does when it touches a wall, the ground or a solid object: slide, lose speed or bounce.
#pragma once
#include "game/engine/coll_query.h"

struct Driver;

// Takes the part that points into the surface out of `velocity` (world units x 256 in 1/30 s). Returns 0: `velocity` is as before, 1: corrected, 2: corrected,
// and the kart is thrown back after a hard hit.
int Kart_RespondToContact(Driver& driver, Thread* thread, CollQuery& contact, const ImpactResponse& response, LVec3& velocity);
