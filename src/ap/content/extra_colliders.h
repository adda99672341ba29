// What the multiworld puts into a level is solid, too: its colliders are offered to every search of the level.
#pragma once
#include "game/world/collision/coll.h"

void ApContent_OfferColliders(CollLeaf* leafTest, CollQuery& query);
