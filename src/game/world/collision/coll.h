// Searches in the level: what stops a movement, where the ground is, which objects are near. They use the level's tree of boxes.
#pragma once
#include "core/ids/geometry.h"
#include "game/engine/coll_query.h"

struct CameraView;
struct RaceCamera;

using CollLeaf = void(CollNode& leaf, CollQuery& query);

// Calls `leafTest` for each leaf of the level's tree that meets the query's box, and then for movers and added objects. Some objects are in two leaves.
void Coll_SearchBspTree(CollNode* nodes, CollLeaf* leafTest, CollQuery& query);
void Coll_LeafTestSegment(CollNode& leaf, CollQuery& query);          // for a thin line: finds ground and walls; with CollSearch::Instances also objects
void Coll_LeafTestSphere(CollNode& leaf, CollQuery& query);           // for a sphere: finds ground and walls; with CollSearch::Instances also objects
void Coll_LeafTestInstances(CollNode& leaf, CollQuery& query);        // for a sphere: finds only objects
int Coll_TestInstance(CollQuery& query, InstanceCollider& collider);  // notes a hit in the query; the returned number doesn't say whether there was a hit

// Finds what stops a movement along a thin line: ground and walls. `radius` only counts for colliders, which CollSearch::Instances adds to the search. The
// caller sets searchFlags, the masks and the mesh.
void Coll_StartSphereQuery(const SVec3& end, const SVec3& start, CollQuery& query, i16 radius);
// Finds the object that a moving sphere hits first; ground and walls don't count. The caller sets the query's radius, searchFlags and mesh.
void Coll_StartSweptQuery(const SVec3& end, const SVec3& start, CollQuery& query);
// Calls `filter` for each object that has a collider and is within `radius` of `target`, for some of them twice. The caller sets these three fields and
// radiusSq.
void Coll_StartBoxQuery(CollQuery& query);
// Finds the ground from 256 units above `point` to 2048 below. Sets RaceCamera::groundFound to 1 or 0; RaceCamera::ground only changes if ground was found.
void Coll_StartLineQuery(CollQuery& query, RaceCamera& camera, const SVec3& point);
bool Coll_FindGroundBelow(SVec3& point);  // moves the point to the ground, at most 256 units up or 8192 down; false: no ground

// The space above and below a position in which Coll_SearchColumn searches for ground, walls or platforms.
struct CollColumn {
    i32 above, below;
    u32 blocks = ids::QueryMask::Ground, excluded = ids::QueryMask::Exclude;  // QueryMask: `blocks` are searched, except those that are also `excluded`
    u32 search = 0;                                                           // CollSearch flags; CollSearch::Fine is added with one or two players
    i16 radius = 0;
};
CollQuery& Coll_SearchColumn(LVec3 at, CollColumn column);
// from 256ths of a unit, in which karts have their positions, to world units
inline LVec3 Coll_Whole(const LVec3& fine) { return {fine.x >> 8, fine.y >> 8, fine.z >> 8}; }

LevelMesh* Coll_LevelMesh();  // null if the level has no usable mesh
inline CollNode* Coll_Tree(const LevelMesh* mesh) { return mesh ? mesh->nodes.get() : nullptr; }
u32 Coll_FineForPlayers();  // CollSearch::Fine with one or two players, else 0
