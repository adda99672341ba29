// The colliders of movers, and the ground on top of platforms.
#pragma once
#include "game/world/collision/coll.h"

struct MoverColliders;

void MoverColliders_Gather();           // call after the level's instances were created, and before any mover moves
void MoverColliders_Follow(i32 index);  // call when a mover, and the objects that move along with it, have moved. index: InstanceDef::moverIndex
bool MoverColliders_Has(const InstanceCollider& collider);  // true: a mover's collider in the level's own data, which searches have to skip
void MoverColliders_Offer(CollLeaf* leafTest, CollQuery& query);
bool MoverColliders_HasDeck(const InstanceCollider& collider);  // true: the top of the collider is ground that carries karts
// null: the ground doesn't belong to a platform
InstanceCollider* MoverColliders_PlatformOf(const LevelBlock* ground);
