// Searches in the level: what stops a movement, where the ground is, which objects are near. They use the level's tree of boxes.
#pragma once
#include "core/ids/geometry.h"
#include "game/engine/coll_query.h"

struct CameraView;
struct RaceCamera;

using CollLeaf = void(CollNode& leaf, CollQuery& query);

// Calls leafTest for every leaf that meets the query's box (a leaf in two branches is tested twice), then for the leaves with moving and added objects.
void Coll_SearchBspTree(CollNode* nodes, CollLeaf* leafTest, CollQuery& query);
void Coll_LeafTestSegment(CollNode& leaf, CollQuery& query);          // blocks on a straight line; with CollSearch::Instances also colliders
void Coll_LeafTestSphere(CollNode& leaf, CollQuery& query);           // blocks in the way of a sphere; with CollSearch::Instances also colliders
void Coll_LeafTestInstances(CollNode& leaf, CollQuery& query);        // only colliders of instances
int Coll_TestInstance(CollQuery& query, InstanceCollider& collider);  // notes a hit in the query; the returned number doesn't say whether there was a hit

// Finds what stops a movement along a thin line: ground and walls. `radius` only counts for colliders, which CollSearch::Instances adds to the search. The
// caller sets searchFlags, the masks and the mesh.
void Coll_StartSphereQuery(const SVec3& end, const SVec3& start, CollQuery& query, i16 radius);
// Finds the instance that stops a sphere of the query's radius. The caller sets radius, searchFlags and mesh.
void Coll_StartSweptQuery(const SVec3& end, const SVec3& start, CollQuery& query);
// Calls the query's filter for the instances within the radius of the target. The caller sets target, radius, radiusSq and filter.
void Coll_StartBoxQuery(CollQuery& query);
// Finds the ground up to 256 units above or 2048 below `point`, and sets the camera's ground.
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
inline LVec3 Coll_Whole(const LVec3& fine) { return {fine.x >> 8, fine.y >> 8, fine.z >> 8}; }  // converts a kart's position to world units

LevelMesh* Coll_LevelMesh();  // null if the level has no usable mesh
inline CollNode* Coll_Tree(const LevelMesh* mesh) { return mesh ? mesh->nodes.get() : nullptr; }
u32 Coll_FineForPlayers();  // CollSearch::Fine with one or two players, else 0
