// What a mover has of solid parts goes where it goes: they leave the ground that they stand in and are offered to every search of the level.
#pragma once
#include "game/world/collision/coll.h"

struct MoverColliders;  // of a level, null without any

void MoverColliders_Gather();                               // when the level's instances are born, at their rest places
void MoverColliders_Follow(i32 index);                      // the movers of this index have gone on
bool MoverColliders_Has(const InstanceCollider& collider);  // the ground's own entry does not count any more
void MoverColliders_Offer(CollLeaf* leafTest, CollQuery& query);
bool MoverColliders_HasDeck(const InstanceCollider& collider);          // ground on top, which holds karts
InstanceCollider* MoverColliders_PlatformOf(const LevelBlock* ground);  // null for ground that stands still
