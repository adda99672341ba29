/*
 * Finds what a movement through the level meets: blocks of the level mesh and the round colliders
 * of objects. A start function fills in a `CollQuery` with the way, its box and empty results;
 * `Coll_SearchBspTree` then walks the tree, skips branches outside the box and calls a leaf test.
 * The tests write hits into the same query, where `hitFraction`, in 4096ths of the way, keeps a
 * farther collider from replacing a nearer one. Some searches share the scratchpad's query, so
 * their results must be read before the next one.
 */
#include "game/world/collision/coll.h"
#include "core/ids/geometry.h"
#include "core/ids/object.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/scratchpad.h"
#include "game/world/collision/collision_block.h"
#include "game/world/hazards/added_objects.h"
#include "game/world/hazards/mover_colliders.h"
#include <algorithm>

namespace {
using namespace ids;

constexpr i32 One = 4096;

constexpr u16 NoChild = 0xFFFF, LeafChild = 0x4000, ChildIndex = 0x3FFF;
constexpr int MostVisits = ChildIndex + 1;  // a damaged tree may lead round in circles
constexpr u32 MostLeafBlocks = 4096, MostColliders = 4096;

// Null if a part of the list lies outside the console's memory, as in a damaged level.
template <class T> T* listOf(ConsolePtr<T> first, u32 count) {
    return first && PsxSpace_IsAddress(first.raw) && PsxSpace_Contains(first.get(), count * sizeof(T)) ? first.get() : nullptr;
}
bool boxesMeet(const SVec3& lowA, const SVec3& highA, const SVec3& lowB, const SVec3& highB) {
    return highA.x >= lowB.x && highB.x >= lowA.x && highA.y >= lowB.y && highB.y >= lowA.y && highA.z >= lowB.z && highB.z >= lowA.z;
}

// Open nodes of a depth-first walk. The words keep their leaf bit, as `Coll_SearchBspTree` decides
// by it: 0x4005 is node 5, a leaf. Children whose box misses the query's aren't stored, which cuts
// off whole branches, and no more are taken while 72 wait.
class NodeStack {
public:
    NodeStack(CollNode* nodes, const CollQuery& query) : m_nodes(nodes), m_query(query) {}
    void pushChildren(const CollNode& node) {
        for (const u16 child : node.inner.child)
            if (child != NoChild && m_size < std::size(m_words) && meets(at(child))) m_words[m_size++] = child;
    }
    bool empty() const { return !m_size; }
    u16 pop() { return m_words[--m_size]; }
    CollNode& at(u16 child) const { return m_nodes[child & ChildIndex]; }

private:
    bool meets(const CollNode& node) const {
        // The address is checked first, since a damaged index may lead outside the memory, where
        // the box can't be read.
        return PsxSpace_Contains(&node, sizeof node) && boxesMeet(node.boxMin, node.boxMax, m_query.boxMin, m_query.boxMax);
    }
    CollNode* m_nodes;
    const CollQuery& m_query;
    u32 m_size = 0;
    u16 m_words[72];
};

constexpr u16 MarkedLeaf = 2;  // bit of `CollNode::flags`; a player's kart in this leaf gets `InstanceFlag::WaterSplit`
namespace ColliderFlag {
// Owned: ignored while the collider's owner has no instance with a bit of `InstanceFlag::VisibleMask`; Solid: a sphere, otherwise an upright column
constexpr u8 Owned = 0x80, Solid = 0x40, Band = 0x20;
}  // namespace ColliderFlag
constexpr u8 AlwaysHit = 4;  // value of InstanceCollider::kind: counts as hit as soon as the boxes of movement and collider meet

template <void test(LevelBlock&, CollQuery&)> void testLeaf(CollNode& leaf, CollQuery& query) {
    if (leaf.flags & MarkedLeaf) query.result |= TerrainFlag::WaterSplit;
    const u32 count = std::min(leaf.leaf.blocks.count, MostLeafBlocks);
    if (LevelBlock* const blocks = listOf(leaf.leaf.blocks.first, count))
        for (u32 i = 0; i < count; ++i) test(blocks[i], query);
    // Colliders are tested only if the query asks for them; a search for ground can leave them
    // out.
    if (query.searchFlags & CollSearch::Instances) Coll_LeafTestInstances(leaf, query);
}

Instance* ownerOf(const InstanceCollider& collider) {
    const InstanceDef* const owner = listOf(collider.owner, 1);
    return owner ? listOf(owner->live, 1) : nullptr;
}
// A collider with the flag and an owner counts only while that owner is live and visible, so a
// removed object stops blocking by itself.
bool isActive(const InstanceCollider& collider) {
    if (!(collider.flags & ColliderFlag::Owned) || !collider.owner) return true;
    const Instance* const instance = ownerOf(collider);
    return instance && (instance->flags & InstanceFlag::VisibleMask);
}
bool isIgnored(const CollQuery& query, const InstanceCollider* collider) {
    for (i32 i = std::min<i32>(query.ignoredCount, std::size(query.ignored)) - 1; i >= 0; --i)
        if (query.ignored[i].get() == collider) return true;
    return false;
}
// The list has no length: a record with flags, kind and band all 0 ends it, and `MostColliders`
// bounds a list that lost its end. Colliders that `MoverColliders_Has` reports are left out.
template <class Visit> void forEachCollider(const CollNode& leaf, Visit visit) {
    ConsolePtr<InstanceCollider> at = leaf.leaf.colliders;
    for (u32 i = 0; i < MostColliders; ++i, at.raw += sizeof(InstanceCollider)) {
        InstanceCollider* const collider = listOf(at, 1);
        if (!collider || !(collider->flags | collider->kind | collider->band)) return;  // a record whose first word is empty ends the list
        if (!MoverColliders_Has(*collider)) visit(*collider);
    }
}
void callFilter(CollNode& leaf, CollQuery& query) {
    forEachCollider(leaf, [&query](const InstanceCollider& collider) {
        Instance* const instance = ownerOf(collider);
        if (!instance || !isActive(collider)) return;
        // In 64 bits, as the squares of long distances don't fit into 32. The distance goes from
        // the query's target to the instance's position, not to the collider's centre.
        const i64 x = instance->matrix.t.x - query.target.x, y = instance->matrix.t.y - query.target.y, z = instance->matrix.t.z - query.target.z;
        if (x * x + y * y + z * z < query.radiusSq) query.filter(instance, &query);
    });
}

i64 dot(const LVec3& a, const LVec3& b) { return i64(a.x) * b.x + i64(a.y) * b.y + i64(a.z) * b.z; }
LVec3 part(const LVec3& v, i64 fraction) { return {i32(v.x * fraction >> 12), i32(v.y * fraction >> 12), i32(v.z * fraction >> 12)}; }
LVec3 difference(const LVec3& a, const LVec3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
LVec3 offset(const SVec3& from, const SVec3& to, bool withHeight) { return {to.x - from.x, withHeight ? to.y - from.y : 0, to.z - from.z}; }

void hitAnyCollider(CollQuery& query, InstanceCollider& collider) {
    query.hitInstance = &collider;
    ++query.instanceHits;
    query.targetCopy = query.origin;
    query.hitNormal = {0, One, 0};
    query.hitFraction = 0;
    query.hitRegion = TriangleRegion::Inside;
}
// False: no hit, or a nearer hit is known.
bool reach(CollQuery& query, const InstanceCollider& collider) {
    query.lengthSq = i32(dot(query.way, query.way));
    const i64 projection = dot(query.centreOffset, query.way);
    if (projection <= 0 || query.lengthSq < 0) return false;  // the movement doesn't lead towards the collider, or is too long for `lengthSq`
    query.projection = i32(projection);
    // Example: way (100, 0, 0), centre offset (80, 0, 0), both radii together 30. The fraction is
    // 8000 * 4096 / 10000 = 3276, the closest point 79 and the squared miss 1. Further down 899 *
    // 4096 / 10000 = 368 is taken off, which leaves 2908.
    query.fraction = query.lengthSq ? i32(projection * One / query.lengthSq) : 0;
    query.closest = part(query.way, query.fraction);
    const LVec3 miss = difference(query.closest, query.centreOffset);
    const i64 distanceSq = dot(miss, miss), sum = collider.radius + query.radius, sumSq = sum * sum;
    if (sumSq < distanceSq) return false;
    query.distanceSq = i32(distanceSq), query.radiusSumSq = i32(sumSq);
    query.correctedFraction = query.fraction;
    if (query.lengthSq) query.correctedFraction -= i32((sumSq - distanceSq) * One / query.lengthSq);
    return query.correctedFraction <= query.hitFraction;
}
void setContactNormal(CollQuery& query, const InstanceCollider& collider) {
    const LVec3 off = difference(query.contact, query.centreOffset);
    const i32 length = GeomLib_SquareRoot(i32(dot(off, off)));
    // 0x1000000 is 4096 * 4096, so the normal gets a length of about 4096: for an offset of 50
    // along x, 50 * 335544 >> 12 = 4095. A contact right at the centre has no direction and gets
    // an upward normal.
    query.normal = length ? part(off, 0x1000000 / length) : LVec3{0, One, 0};
    const LVec3& n = query.normal;
    query.hitNormal = {i16(n.x), i16(n.y), i16(n.z)};
    const LVec3& r = query.radiusNormal = part(n, collider.radius);
    query.hitPoint = query.surfacePoint = {i16(collider.centre.x + r.x), i16(collider.centre.y + r.y), i16(collider.centre.z + r.z)};
}

void resetHits(CollQuery& query) {
    query.quadHits = query.instanceHits = 0;
    query.hitFraction = One;
    query.hitQuad = nullptr, query.hitInstance = nullptr;
    // Ignored colliders have to be entered after this reset, or they are forgotten.
    query.ignoredCount = 0;
    query.result = 0;
}
void setWay(CollQuery& query, const SVec3& start, const SVec3& end, i32 margin) {
    query.origin = start;
    query.target = query.targetCopy = end;
    // Clamped, because a margin at the edge of the 16-bit range would wrap round: 32760 + 20 stays
    // at 32767 instead of becoming -32756.
    const auto low = [margin](i16 a, i16 b) { return i16(std::max(std::min(a, b) - margin, -32768)); };
    const auto high = [margin](i16 a, i16 b) { return i16(std::min(std::max(a, b) + margin, 32767)); };
    query.boxMin = {low(start.x, end.x), low(start.y, end.y), low(start.z, end.z)};
    query.boxMax = {high(start.x, end.x), high(start.y, end.y), high(start.z, end.z)};
}
void setRadius(CollQuery& query, i16 radius) {
    query.radius = radius;
    query.radiusSq = radius * radius;
}
i16 height(i32 y) { return i16(std::clamp(y, -32768, 32767)); }
}  // namespace

void Coll_SearchBspTree(CollNode* nodes, CollLeaf* leafTest, CollQuery& query) {
    if (nodes && PsxSpace_Contains(nodes, sizeof *nodes)) {
        NodeStack open(nodes, query);
        // No child word has led to the root, so its own flag tells whether it is a leaf.
        nodes->flags & 1 ? leafTest(*nodes, query) : open.pushChildren(*nodes);
        for (int visits = 0; !open.empty() && visits < MostVisits; ++visits) {
            const u16 word = open.pop();
            if (word & LeafChild)
                leafTest(open.at(word), query);
            else
                open.pushChildren(open.at(word));
        }
    }
    // Movers and added objects are offered to the same leaf test, even when there is no tree.
    MoverColliders_Offer(leafTest, query);
    AddedObjects_Offer(leafTest, query);
}

void Coll_LeafTestSegment(CollNode& leaf, CollQuery& query) { testLeaf<CollisionBlock_TestSegment>(leaf, query); }
void Coll_LeafTestSphere(CollNode& leaf, CollQuery& query) { testLeaf<CollisionBlock_TestSphere>(leaf, query); }
void Coll_LeafTestInstances(CollNode& leaf, CollQuery& query) {
    forEachCollider(leaf, [&query](InstanceCollider& collider) {
        if (!isIgnored(query, &collider) && isActive(collider) && boxesMeet(collider.boxMin, collider.boxMax, query.boxMin, query.boxMax))
            Coll_TestInstance(query, collider);
    });
}

// Returns a region only for `FirstInstance` queries. An ordinary hit returns 0 just like a miss,
// so callers must look at `instanceHits` or `hitInstance`.
int Coll_TestInstance(CollQuery& query, InstanceCollider& collider) {
    // Counts here and goes on, so a contact found further down counts the same collider a second
    // time.
    if (collider.kind == AlwaysHit) {
        ++query.instanceHits;
        query.hitInstance = &collider;
    }
    if (query.searchFlags & CollSearch::FirstInstance) {
        hitAnyCollider(query, collider);
        return TriangleRegion::Inside;
    }
    const bool withHeight = collider.flags & ColliderFlag::Solid;
    query.way = offset(query.origin, query.target, withHeight);
    query.centreOffset = offset(query.origin, collider.centre, withHeight);
    if (!reach(query, collider)) return 0;

    const i32 t = query.correctedFraction;
    // Below 0 the two already overlap at the start: the contact is the start itself, but
    // `hitFraction` keeps the negative value, so readers who scale a way by it have to clamp it.
    const LVec3 contact = t <= 0 ? LVec3{} : part(query.way, t);
    if ((collider.flags & ColliderFlag::Band) && contact.y < collider.centre.y && contact.y > collider.centre.y + collider.band) return 0;
    query.hitInstance = &collider;
    ++query.instanceHits;
    query.hitFraction = t;
    query.contact = contact;
    setContactNormal(query, collider);
    query.hitRegion = TriangleRegion::Inside;
    query.targetCopy = {i16(query.origin.x + contact.x), i16(query.origin.y + contact.y), i16(query.origin.z + contact.z)};
    return 0;
}

// The end comes before the start in the parameters. Blocks get the segment test and the box has no
// margin; `radius` counts for the colliders, in `reach`.
void Coll_StartSphereQuery(const SVec3& end, const SVec3& start, CollQuery& query, i16 radius) {
    setRadius(query, radius);
    resetHits(query);
    setWay(query, start, end, 0);
    if (CollNode* const tree = Coll_Tree(query.mesh)) Coll_SearchBspTree(tree, Coll_LeafTestSegment, query);
}

// Tests colliders only, no blocks. The caller sets `radius`, `mesh` and the search flags first;
// `setRadius` renews the square.
void Coll_StartSweptQuery(const SVec3& end, const SVec3& start, CollQuery& query) {
    setRadius(query, query.radius);
    resetHits(query);
    setWay(query, start, end, query.radius);
    query.stepLimit = QueryMask::Ground;
    query.excludeMask = 0;
    if (CollNode* const tree = Coll_Tree(query.mesh)) Coll_SearchBspTree(tree, Coll_LeafTestInstances, query);
}

// Reports through `query.filter`, which is called for active instances nearer to `target` than the
// radius, so the hit fields aren't reset. Without a filter nothing happens.
void Coll_StartBoxQuery(CollQuery& query) {
    const SVec3 centre = query.target;
    setWay(query, centre, centre, query.radius);
    if (CollNode* const tree = Coll_Tree(Coll_LevelMesh()); tree && query.filter) Coll_SearchBspTree(tree, callFilter, query);
}

// Looks for ground from 256 above the point to 2048 below it. A miss leaves `camera.ground` as it
// was; `groundFound` tells the result.
void Coll_StartLineQuery(CollQuery& query, RaceCamera& camera, const SVec3& point) {
    constexpr i32 Above = 256, Below = 2048;
    camera.groundFound = 0;
    Game().cameraQuad = -1;
    setRadius(query, 0);
    resetHits(query);
    setWay(query, {point.x, height(point.y + Above), point.z}, {point.x, height(point.y - Below), point.z}, 0);
    query.stepLimit = QueryMask::Camera;
    query.excludeMask = 0;
    query.searchFlags = 0;
    LevelMesh* const mesh = Coll_LevelMesh();
    query.mesh = mesh;
    if (!mesh) return;
    if (camera.ground) CollisionBlock_TestSegment(*camera.ground, query);  // usually the ground is still the same block
    if (!query.quadHits) Coll_SearchBspTree(Coll_Tree(mesh), Coll_LeafTestSegment, query);
    if (!query.quadHits) return;
    camera.groundFound = 1;
    camera.ground = query.hitQuad;
    // Index of the block in the mesh, from the distance between two console addresses; the -1 set
    // above means no ground.
    Game().cameraQuad = i32(query.hitQuad.raw - mesh->blocks.raw) / i32(sizeof(LevelBlock));
}

// Searches from `above` down to `below`. The result lies in the scratchpad's query and lasts until
// the next search that uses it.
CollQuery& Coll_SearchColumn(LVec3 at, CollColumn column) {
    CollQuery& query = Scratch().collision.query;
    query = {};
    query.mesh = Coll_LevelMesh();
    query.searchFlags = u16(column.search | Coll_FineForPlayers());
    query.stepLimit = column.blocks;
    query.excludeMask = column.excluded;
    Coll_StartSphereQuery({i16(at.x), height(at.y - column.below), i16(at.z)}, {i16(at.x), height(at.y + column.above), i16(at.z)}, query, column.radius);
    return query;
}

// Searches downwards in pieces of 1280 that begin 1024 apart: from 256 above the point to 1024
// below it, then from 768 to 2048 below, and so on. The shared 256 catch ground at a seam, and the
// upper piece wins. Without a hit down to 8192 `point` stays unchanged.
bool Coll_FindGroundBelow(SVec3& point) {
    constexpr i32 Step = 1024, Overlap = 1280, Deepest = 8192;
    CollQuery& query = Scratch().collision.query;
    query = {};
    query.searchFlags = CollSearch::Fine;
    query.stepLimit = QueryMask::Kart;
    query.mesh = Coll_LevelMesh();
    for (i32 depth = Step; depth <= Deepest; depth += Step) {
        const i32 bottom = point.y - depth;
        Coll_StartSphereQuery({point.x, height(bottom), point.z}, {point.x, height(bottom + Overlap), point.z}, query, 0);
        if (!query.quadHits) continue;
        point.y = query.hitPoint.y;
        return true;
    }
    return false;
}

// Null without a level or with a damaged mesh address, so callers have to check.
LevelMesh* Coll_LevelMesh() {
    const LevelHeader* const level = Game().level;
    return level ? listOf(level->mesh, 1) : nullptr;
}
u32 Coll_FineForPlayers() { return Game().playerCount < 3 ? CollSearch::Fine : 0; }
