// Questions to the level: what stops a way, where the ground is, which objects are near. All walk the level's tree of boxes.
#pragma once
#include "core/ids/geometry.h"
#include "game/engine/coll_query.h"

struct CameraView;
struct RaceCamera;

using CollLeaf = void(CollNode& leaf, CollQuery& query);

// Calls the function for every leaf that meets the query's box; one that hangs on two branches comes twice.
void Coll_SearchBspTree(CollNode* nodes, CollLeaf* leafTest, CollQuery& query);
void Coll_LeafTestSegment(CollNode& leaf, CollQuery& query);          // blocks on a straight way
void Coll_LeafTestSphere(CollNode& leaf, CollQuery& query);           // blocks in the way of a sphere
void Coll_LeafTestInstances(CollNode& leaf, CollQuery& query);        // colliders of instances alone
int Coll_TestInstance(CollQuery& query, InstanceCollider& collider);  // 6 when any collider would do, else 0

// What stops a thin straight way: ground and walls. The radius is only noted. The caller sets searchFlags, the masks and the mesh.
void Coll_StartSphereQuery(const SVec3& end, const SVec3& start, CollQuery& query, i16 radius);
// What stops a sphere of the query's radius: instances alone. The caller sets radius, searchFlags, testModel and mesh.
void Coll_StartSweptQuery(const SVec3& end, const SVec3& start, CollQuery& query);
// Every instance within the radius of the target, by the query's filter.
void Coll_StartBoxQuery(CollQuery& query);
// The ground below a camera at that point, written into the camera.
void Coll_StartLineQuery(CollQuery& query, RaceCamera& camera, const SVec3& point);
bool Coll_FindGroundBelow(SVec3& point);  // moves it down there, however deep that is; false without ground

// What lies close below a place: an upright way through it, for who drives, rolls or stands there.
struct CollColumn {
    i32 above, below;
    u32 blocks = ids::QueryMask::Ground, excluded = ids::QueryMask::Exclude;  // QueryMask
    u32 search = 0;                                                           // CollSearch, beside the fineness that the number of players allows
    i16 radius = 0;
};
CollQuery& Coll_SearchColumn(LVec3 at, CollColumn column);
inline LVec3 Coll_Whole(const LVec3& fine) { return {fine.x >> 8, fine.y >> 8, fine.z >> 8}; }  // from a kart's place

LevelMesh* Coll_LevelMesh();  // null without a level
inline CollNode* Coll_Tree(const LevelMesh* mesh) { return mesh ? mesh->nodes.get() : nullptr; }
u32 Coll_FineForPlayers();  // CollSearch::Fine with one or two players
