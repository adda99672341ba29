// A point or a sphere on its way against the triangles of one block of the ground. Whole numbers only: every machine finds the same contact.
#pragma once
#include "game/engine/coll_query.h"

// The query brings the way, its box, the masks and the mesh. A hit is written into it when it comes before the one that it holds.
void CollisionBlock_TestSegment(LevelBlock& block, CollQuery& query);  // also cuts the way at the hit
void CollisionBlock_TestSphere(LevelBlock& block, CollQuery& query);

// One triangle of the block under test. Normal, plane and axis stand in its first vertex.
void CollisionTriangle_SetupPlane(CollQuery& query, PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2);
void CollisionTriangle_TestSegment(CollQuery& query, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2);
void CollisionTriangle_TestSphere(CollQuery& query, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2);

namespace TriangleRegion {  // where the closest point lies
enum Type : int { None = -1, Corner0 = 0, Edge01 = 1, Corner1 = 2, Edge12 = 3, Corner2 = 4, Edge02 = 5, Inside = 6 };
}
TriangleRegion::Type CollisionTriangle_ClosestRegion(SVec3& closest, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2,
                                                     const SVec3& point);
SVec3 CollisionEdge_ClosestPoint(const SVec3& a, const SVec3& b, const SVec3& point);
