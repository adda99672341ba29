// What a kart does when it touches a wall, the ground or a solid object.
#pragma once
#include "game/engine/coll_query.h"

struct Driver;

// `velocity`: 256ths of a world unit in 1/30 s. Returns 0: `velocity` is unchanged, 1: `velocity` is corrected, 2: the kart also bounces off.
int Kart_RespondToContact(Driver& driver, Thread* thread, CollQuery& contact, const ImpactResponse& response, LVec3& velocity);
