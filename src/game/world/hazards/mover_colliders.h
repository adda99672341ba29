// The colliders of movers, and the ground on top of platforms. Searches in the level find them where their mover is now.
#pragma once
#include "game/world/collision/coll.h"

struct MoverColliders;

void MoverColliders_Gather();           // call after the level's instances were created, and before any mover has moved
void MoverColliders_Follow(i32 index);  // call when a mover, and the objects that move along with it, have moved. index: InstanceDef::moverIndex
bool MoverColliders_Has(const InstanceCollider& collider);  // true: a mover's collider in the level's own data; searches test its moving copy instead
void MoverColliders_Offer(CollLeaf* leafTest, CollQuery& query);
bool MoverColliders_HasDeck(const InstanceCollider& collider);  // true: the top of the collider is ground that carries karts
// collider of the platform to which this ground belongs; null for ground that doesn't move
InstanceCollider* MoverColliders_PlatformOf(const LevelBlock* ground);
