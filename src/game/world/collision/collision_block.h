// Tests a moving point or sphere against the triangles of a block. Only whole numbers are used, so every machine finds the same contact.
#pragma once
#include "game/engine/coll_query.h"

// The caller fills the query first, for example its movement, box, masks and mesh. The query keeps the earliest hit.
void CollisionBlock_TestSegment(LevelBlock& block, CollQuery& query);  // also shortens the movement to the hit
void CollisionBlock_TestSphere(LevelBlock& block, CollQuery& query);

// A triangle's normal, plane and axis are in its first vertex.
void CollisionTriangle_SetupPlane(CollQuery& query, PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2);
void CollisionTriangle_TestSegment(CollQuery& query, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2);
void CollisionTriangle_TestSphere(CollQuery& query, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2);

namespace TriangleRegion {  // part of the triangle that holds the closest point; None: the triangle has no area
enum Type : int { None = -1, Corner0 = 0, Edge01 = 1, Corner1 = 2, Edge12 = 3, Corner2 = 4, Edge02 = 5, Inside = 6 };
}
TriangleRegion::Type CollisionTriangle_ClosestRegion(SVec3& closest, const PreparedVertex& v0, const PreparedVertex& v1, const PreparedVertex& v2,
                                                     const SVec3& point);
SVec3 CollisionEdge_ClosestPoint(const SVec3& a, const SVec3& b, const SVec3& point);
