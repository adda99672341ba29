// What a kart does when it touches a wall or the ground: slide, lose speed or bounce.
#pragma once
#include "game/engine/coll_query.h"

struct Driver;

// velocity: x 256, changed in place. Returns 0: the velocity is as before, 1: it was corrected, 2: the kart has bumped into something hard.
int Kart_RespondToContact(Driver& driver, Thread* thread, CollQuery& contact, const ImpactResponse& response, LVec3& velocity);
