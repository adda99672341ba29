#include "game/world/camera/camera_walls.h"
#include "core/ids/geometry.h"
#include "game/engine/fixed_math.h"
#include "game/world/collision/coll.h"
#include <algorithm>

namespace {
using namespace ids;

constexpr i16 Radius = 20;                // smaller than a kart's, so that the camera fits wherever a kart does
constexpr i32 One = 4096, MostWalls = 3;  // MostWalls: a movement ends at the third wall
constexpr i32 Gap = 2 * 256;              // in 256ths of a world unit; distance between the camera's sphere and a wall after a contact
constexpr i32 KeptShift = 224;            // in 256ths: how slowly the camera returns to its usual position after a wall
// in 256ths of the distance by which a wall shifts the camera; LiftShare: how far the camera rises; TurnShare: how far its target moves along
constexpr i32 LiftShare = 160, TurnShare = 80;

LVec3 operator+(const LVec3& a, const LVec3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
LVec3 operator-(const LVec3& a, const LVec3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
SVec3 whole(const LVec3& v) { return {i16(v.x >> 8), i16(v.y >> 8), i16(v.z >> 8)}; }

// Moves the camera through the level as a sphere. Has its own query, so that the karts' queries don't change.
class CameraWay {
public:
    explicit CameraWay(const LVec3& start) : m_at(start) {
        m_query.mesh = Coll_LevelMesh();
        m_query.searchFlags = u16(Coll_FineForPlayers());
        m_query.stepLimit = QuadFlag::Wall;
        m_query.excludeMask = QueryMask::Exclude;
        m_query.radius = Radius;
        m_query.radiusSq = Radius * Radius;
    }
    void slideTo(LVec3 end) {
        int walls = 0;
        for (; walls < MostWalls && meetsWall(end); ++walls) {
            const SVec3& n = m_query.hitNormal;
            const LVec3 left = end - m_at;
            const i64 into = (i64(left.x) * n.x + i64(left.y) * n.y + i64(left.z) * n.z) >> 12;
            const i64 out = Gap - std::min<i64>(into, 0);
            end = end + LVec3{i32(out * n.x >> 12), i32(out * n.y >> 12), i32(out * n.z >> 12)};
        }
        if (walls < MostWalls) m_at = end;
    }
    const LVec3& at() const { return m_at; }

private:
    bool meetsWall(const LVec3& end) {  // also moves the sphere up to the wall
        CollQuery& q = m_query;
        const SVec3 from = q.origin = whole(m_at), to = q.target = q.targetCopy = whole(end);
        const auto low = [](i16 a, i16 b) { return i16(std::min(a, b) - Radius); };
        const auto high = [](i16 a, i16 b) { return i16(std::max(a, b) + Radius); };
        q.boxMin = {low(from.x, to.x), low(from.y, to.y), low(from.z, to.z)};
        q.boxMax = {high(from.x, to.x), high(from.y, to.y), high(from.z, to.z)};
        q.hitFraction = One;
        q.quadHits = 0;
        Coll_SearchBspTree(Coll_Tree(q.mesh), Coll_LeafTestSphere, q);
        if (!q.quadHits) return false;
        const LVec3 way = end - m_at;
        const i64 fraction = std::max(q.hitFraction, 0);
        m_at = m_at + LVec3{i32(way.x * fraction >> 12), i32(way.y * fraction >> 12), i32(way.z * fraction >> 12)};
        return true;
    }
    CollQuery m_query{};
    LVec3 m_at;
};
}  // namespace

void CameraWalls_KeepBefore(RaceCamera& camera, LVec3& eye, LVec3& target) {
    if (!Coll_Tree(Coll_LevelMesh())) return;
    CameraWay way(target);
    const i32 kept = Math_BlendForFrameRate(256, 0, KeptShift, 256 - KeptShift);
    const LVec3& last = camera.wallShift;
    way.slideTo(eye + LVec3{last.x / 256 * kept, 0, last.z / 256 * kept});
    const LVec3 shift = way.at() - eye;
    camera.wallShift = {shift.x, 0, shift.z};
    const i32 length = Math_LengthFixed(shift.x >> 8, 0, shift.z >> 8);
    if (!length) return;
    way.slideTo(way.at() + LVec3{0, length * LiftShare, 0});
    eye = way.at();
    target.x += shift.x / 256 * TurnShare, target.z += shift.z / 256 * TurnShare;
}
