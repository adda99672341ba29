// Searches the level for ground, walls and objects.
#pragma once
#include "core/ids/geometry.h"
#include "game/engine/coll_query.h"

struct CameraView;
struct RaceCamera;

using CollLeaf = void(CollNode& leaf, CollQuery& query);

// Calls `leafTest` for each leaf that meets the query's box, then for movers and added objects. An object can be in several leaves, so a search may find the
// same object more than once.
void Coll_SearchBspTree(CollNode* nodes, CollLeaf* leafTest, CollQuery& query);
void Coll_LeafTestSegment(CollNode& leaf, CollQuery& query);          // for a thin line: finds ground and walls; with CollSearch::Instances also objects
void Coll_LeafTestSphere(CollNode& leaf, CollQuery& query);           // for a sphere: finds ground and walls; with CollSearch::Instances also objects
void Coll_LeafTestInstances(CollNode& leaf, CollQuery& query);        // for a sphere: finds only objects
int Coll_TestInstance(CollQuery& query, InstanceCollider& collider);  // may return 0 although the collider was hit

// Tests a thin line, despite the name; `radius` only counts for objects. The caller sets searchFlags, the masks and the mesh.
void Coll_StartSphereQuery(const SVec3& end, const SVec3& start, CollQuery& query, i16 radius);
// Finds an object that a moving sphere hits, usually the nearest; ground and walls don't count. The caller sets the query's radius, searchFlags and mesh.
void Coll_StartSweptQuery(const SVec3& end, const SVec3& start, CollQuery& query);
// Calls `filter` for objects near `target`, sometimes more than once for the same object. The caller sets `filter`, `target`, `radius` and `radiusSq`.
void Coll_StartBoxQuery(CollQuery& query);
// Finds the ground from 256 units above `point` to 2048 below. Without ground, RaceCamera::ground stays unchanged.
void Coll_StartLineQuery(CollQuery& query, RaceCamera& camera, const SVec3& point);
bool Coll_FindGroundBelow(SVec3& point);  // moves the point to the ground, at most 256 units up or 8192 down; false: no ground

struct CollColumn {
    i32 above, below;
    u32 blocks = ids::QueryMask::Ground, excluded = ids::QueryMask::Exclude;  // QueryMask bits of the blocks to find and to skip
    u32 search = 0;                                                           // CollSearch flags; CollSearch::Fine is added with one or two players
    i16 radius = 0;
};
CollQuery& Coll_SearchColumn(LVec3 at, CollColumn column);
// from 256ths of a unit to world units
inline LVec3 Coll_Whole(const LVec3& fine) { return {fine.x >> 8, fine.y >> 8, fine.z >> 8}; }

LevelMesh* Coll_LevelMesh();  // null if the level has no usable mesh
inline CollNode* Coll_Tree(const LevelMesh* mesh) { return mesh ? mesh->nodes.get() : nullptr; }
u32 Coll_FineForPlayers();  // CollSearch::Fine with one or two players, else 0
