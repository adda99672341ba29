/*
 * Moves a kart through one frame as a sphere that is swept from obstacle to obstacle. Each step
 * searches the rest of the way, advances the kart to the first contact and lets the contact change
 * the velocity, so that what is left of the frame is travelled in the new direction. Afterwards a
 * search straight down finds the ground, the terrain and the checkpoint. Driver::velocity and all
 * movement from outside must be set before Kart_MoveAndCollide, which uses up the outside part.
 * The collision query lies in shared scratch memory and carries the contact data between the
 * steps.
 */
#include "game/world/kart/kart_move.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/model.h"
#include "game/asks/traps.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/engine/surface.h"
#include "game/world/collision/coll.h"
#include "game/world/collision/wall_response.h"
#include "game/world/hazards/mover_colliders.h"
#include "game/world/race/cheats.h"
#include "game/world/race/start_points.h"

#include <utility>

namespace {
using namespace ids;

constexpr i32 One = 4096;
constexpr i16 HumanKart = Model::PlayerKart;
constexpr int MostSteps = 15;
constexpr i32 LeastWay = 100;      // in 4096ths of the frame's movement; a shorter rest is dropped
constexpr i16 InstancePush = 512;  // speed away from an object, for each touch
constexpr i16 GroundPush = 256;    // speed away from ground or a wall that blocks the kart, for each touch

// Bits of Driver::collisionFlags. Hit: the kart has touched the level; Touches: the last contact was with the level, not with an object.
namespace CollisionFlag {
constexpr u32 Wall = 1, Touches = 2, Hit = 4, Floor = 8;
}

constexpr int OrdinaryWall = 0, FloorResponse = 5, BounceResponse = 6, ResponseCount = 7;
constexpr u32 Solid = ImpactFlag::Respond | ImpactFlag::Bump;
constexpr i32 Depth = 1000;
// Indexed by InstanceCollider::kind for objects, and by the constants above for blocks of the
// level. Entry 4 keeps the place of OnlyNotices, which touchInstance ignores before it would look
// here.
constexpr ImpactResponse Responses[ResponseCount] = {
    {Solid, Depth, 0, 0},  {Solid, Depth, 0, 0}, {ImpactFlag::Respond, Depth, 0, 0},
    {Solid, Depth, 0, 0},  {0, Depth, 0, 0},     {ImpactFlag::Respond | ImpactFlag::NoWall | ImpactFlag::KeepDrift, Depth, 0, 0},
    {Solid, Depth, 512, 0}};
constexpr u8 OnlyNotices = 4;                     // InstanceCollider::kind that doesn't stop karts
constexpr u8 OwnedCollider = 0x80, Tells = 0x10;  // bits of InstanceCollider::flags; either makes the object's model handle touches

LVec3 operator+(const LVec3& a, const LVec3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
template <class F> LVec3 each(const LVec3& v, F f) { return {f(v.x), f(v.y), f(v.z)}; }

// Turns everything that moves the kart from outside into one speed for 1/30 s, and clears it so
// that it counts for a single frame.
LVec3 takeOutsideMotion(Driver& driver) {
    const i32 ticks = Game().frameTicks;
    LVec3 carry = driver.carryVelocity;
    // A distance has to be covered within this frame whatever its length: 100 at 16 ticks becomes
    // a speed of 200, of which step() travels 200 * 16 / 32 = 100 again.
    if (ticks > 0) carry = carry + each(driver.pushDistance, [ticks](i32 d) { return d * 32 / ticks; });
    const i32 lift = i32(i64(driver.carryVelocity.y) * ticks >> 5);
    driver.ride = i16(Math_Clamp(driver.ride + lift, -0x7FFF, 0x7FFF));  // rising ground doesn't shake the kart
    driver.carryVelocity = driver.pushDistance = {};
    const SVec3 bump = std::exchange(driver.externalPush, {});
    return carry + LVec3{bump.x, bump.y, bump.z};
}

// The way of one kart in one frame. Creating it takes the outside motion from the driver, so a
// second one in the same frame would find none.
class KartWay {
public:
    KartWay(Thread* thread, Driver& driver, CollQuery& query) : m_thread(thread), m_driver(driver), m_query(query), m_carry(takeOutsideMotion(driver)) {
        // The query is reused memory; this also empties the list of ignored colliders and the push
        // count of the last user.
        query = {};
        query.radius = KartSphereRadius;
        query.radiusSq = KartSphereRadius * KartSphereRadius;
        query.stepLimit = QueryMask::Kart;
        query.mesh = Coll_LevelMesh();
        query.testModel = HumanKart;
        query.searchFlags = u16(CollSearch::Instances | Coll_FineForPlayers());
    }
    bool step() {  // moves the kart up to the next obstacle; false: this frame's movement is done
        const i32 ticks = Game().frameTicks;
        // A speed of 3200 at 16 ticks gives 1600 for the frame; with half of the frame left
        // (2048), the way is 800, a little over 3 world units.
        const LVec3 way = each(m_carry + m_driver.velocity, [&](i32 v) { return i32(i64(m_left) * (i64(ticks) * v >> 5) >> 12); });
        const SVec3 from = centre(m_driver.position), to = centre(m_driver.position + way);
        // The search works in whole world units. With equal ends there is nothing to sweep, and
        // the movement ends before the position changes.
        if (from.x == to.x && from.y == to.y && from.z == to.z) return false;
        search(from, to);
        // Copied before the contact is handled, since the model's touch function gets the query
        // and can write to it.
        const i32 fraction = m_query.hitFraction;
        if (m_query.quadHits) m_driver.collisionFlags |= CollisionFlag::Hit;
        if (fraction > 0) m_driver.position = m_driver.position + each(way, [fraction](i32 w) { return i32(i64(w) * fraction >> 12); });
        if (!m_query.quadHits && !m_query.instanceHits) return false;
        // If both counts are set, the object is handled and the block is not.
        if (!(m_query.instanceHits ? touchInstance() : touchGround())) return false;
        // The fraction refers to the rest, not to the whole frame: a hit at 1024 leaves 3072 of
        // 4096, and a second one at 2048 leaves 1536. A hit at 0 uses up nothing, so only
        // MostSteps limits such repeated contacts.
        if (fraction > 0) m_left -= i32(i64(m_left) * fraction >> 12);
        return m_left >= LeastWay;
    }

private:
    SVec3 centre(const LVec3& position) const {
        const SVec3& o = m_driver.sphereOffset;
        return {i16((position.x >> 8) + o.x), i16((position.y >> 8) + o.y), i16((position.z >> 8) + o.z)};
    }
    void search(const SVec3& from, const SVec3& to) {
        CollQuery& q = m_query;
        q.origin = from, q.target = q.targetCopy = to;
        // The box encloses the sphere along its whole way: from 10 to 40 on an axis it reaches
        // from -15 to 65.
        const auto low = [](i16 a, i16 b) { return i16(std::min(a, b) - KartSphereRadius); };
        const auto high = [](i16 a, i16 b) { return i16(std::max(a, b) + KartSphereRadius); };
        q.boxMin = {low(from.x, to.x), low(from.y, to.y), low(from.z, to.z)};
        q.boxMax = {high(from.x, to.x), high(from.y, to.y), high(from.z, to.z)};
        // Without a hit the fraction stays at 4096 and the kart travels the whole rest. The
        // ignored colliders and the push count are kept from step to step.
        q.hitFraction = One;
        q.quadHits = q.instanceHits = 0;
        if (CollNode* const tree = Coll_Tree(q.mesh)) Coll_SearchBspTree(tree, Coll_LeafTestSphere, q);
    }
    // A result of 2 ends the movement of this frame. After a 0, touchInstance ignores the object
    // from then on.
    int respond(int response) { return Kart_RespondToContact(m_driver, m_thread, m_query, Responses[response], m_driver.velocity); }

    bool touchGround() {
        LevelBlock* const quad = m_query.hitQuad;
        const u32 flags = quad->quadFlags;
        Driver& d = m_driver;
        // A floor block replaces this choice below, even if it also has the Bounce flag.
        int response = flags & QuadFlag::Bounce ? BounceResponse : OrdinaryWall;
        if (flags & QuadFlag::Touch) d.collisionFlags |= CollisionFlag::Wall;
        if (flags & QuadFlag::Floor) {
            // Happens only on entering another block, not while the kart stays on it. findGround
            // can set quadUnder again at the end of the frame.
            if (quad != d.currentQuad && (flags & QuadFlag::NoShortcut)) d.quadUnder = nullptr;
            d.currentQuad = quad;
            d.groundNormal = m_query.hitNormal;
            d.collisionFlags |= CollisionFlag::Floor;
            response = FloorResponse;
        }
        d.collisionFlags |= CollisionFlag::Touches;
        d.hitPoint = m_query.hitPoint, d.hitNormal = m_query.hitNormal;
        // The kart could not advance at all. The push grows with each such touch, 256, then 512,
        // and must be raised before respond() reads the query.
        if (m_query.hitFraction <= 0) m_query.pushCount = i16(m_query.pushCount + GroundPush);
        if (respond(response) == 2) return false;
        leaveSurface(m_query.hitNormal);
        return true;
    }
    void leaveSurface(const SVec3& n) {  // pushes and moving ground must not press the kart into the surface
        // The normal has length 4096, so `into` is the speed along it, negative towards the
        // surface. For an upward normal and a carry of (300, -800, 0) it is -800, and (300, 0, 0)
        // remains.
        const i64 into = (i64(m_carry.x) * n.x + i64(m_carry.y) * n.y + i64(m_carry.z) * n.z) / One;
        if (into < 0) m_carry = {i32(m_carry.x - n.x * into / One), i32(m_carry.y - n.y * into / One), i32(m_carry.z - n.z * into / One)};
    }

    bool touchInstance() {
        InstanceCollider* const collider = m_query.hitInstance;
        m_driver.collisionFlags &= ~CollisionFlag::Touches;
        // Returns before m_carry is cleared, so that a moving deck still takes the kart along.
        if (MoverColliders_HasDeck(*collider) && m_query.origin.y >= collider->boxMax.y) {  // the ground on top of the collider carries the kart
            ignore(collider);
            return true;
        }
        // The model is asked first, so its touch function also runs for colliders of the kind
        // OnlyNotices.
        if (modelHandles(*collider) || collider->kind == OnlyNotices) {
            ignore(collider);
        } else {
            m_query.pushCount = i16(m_query.pushCount + InstancePush);
            m_query.hitQuad = nullptr;  // `respond` must not use the block beside the object
            const int result = respond(collider->kind < ResponseCount ? collider->kind : OrdinaryWall);
            if (result == 2) return false;
            if (result == 0) ignore(collider);
        }
        // After contact with an object, the rest of the frame uses the kart's own velocity only.
        m_carry = {};
        return true;
    }
    // True if the object's model has dealt with the touch itself. A missing owner, live instance,
    // model or touch function gives false, and the collider is then treated by its kind.
    bool modelHandles(const InstanceCollider& collider) {
        const InstanceDef* const owner = collider.flags & (OwnedCollider | Tells) ? collider.owner.get() : nullptr;
        Instance* const instance = owner ? owner->live.get() : nullptr;
        if (!instance || !instance->model) return false;
        const auto touch = ModelType_For(instance->model->id).touch;
        return touch && touch(instance, m_thread, &m_query);
    }
    void ignore(InstanceCollider* collider) {
        // When the list is full the collider isn't noted and may be hit again; MostSteps still
        // ends the loop.
        if (m_query.ignoredCount < i32(std::size(m_query.ignored))) m_query.ignored[m_query.ignoredCount++] = collider;
    }

    Thread* m_thread;
    Driver& m_driver;
    CollQuery& m_query;
    LVec3 m_carry;
    i32 m_left = One;  // part of this frame's movement that is left; 4096: all
};

i32 terrainFor(const Driver& driver, i32 terrain) {
    // The trap changes only what is still plain track after the cheats.
    const i32 usual = Cheats_TerrainFor(terrain);
    return usual == Terrain::Track && ApTrap_Bends(driver, Trap::MudSeason) ? i32(Terrain::Mud) : usual;
}

// Far above any ground the kart keeps the terrain and checkpoint of the last ground.
void findGround(Driver& driver) {
    constexpr i32 Above = 128, Below = 256;
    const LVec3 place = Coll_Whole(driver.position);
    const CollQuery& query = Coll_SearchColumn(place, {.above = Above, .below = Below});
    // Without ground in reach, the lower end of the search counts as ground: for a kart at height
    // 1000 that is 744.
    driver.groundY = (query.quadHits ? query.hitPoint.y : place.y - Below) << 8;
    if (!query.quadHits) return;
    if (!Block_IsFall(*query.hitQuad)) driver.quadUnder = query.hitQuad;  // a fallen kart is put back near the last safe ground
    driver.terrain = &Surface_For(terrainFor(driver, query.hitQuad->terrain));
    // 255 marks a block without a checkpoint, so the last one stays valid.
    if (query.hitQuad->checkpoint != 255) driver.zoneByte = query.hitQuad->checkpoint;
}
}  // namespace

void Kart_MoveAndCollide(Thread* thread, Driver* driver) {
    driver->vertDrop = i16(Math_Clamp(driver->velocity.y, -0x7FFF, 0x7FFF));  // noted before contacts with the ground change the velocity
    CollQuery& query = Scratch().collision.query;
    KartWay way(thread, *driver, query);
    for (int step = 0; step < MostSteps && way.step(); ++step) {}
    // Read before findGround starts another search.
    driver->collisionResult = query.result;
    findGround(*driver);
}

// A second call in the same frame replaces the velocity, while push distances add up.
void Kart_SetCarryVelocity(Driver& driver, const LVec3& velocity) { driver.carryVelocity = velocity; }
void Kart_AddPushDistance(Driver& driver, i32 x, i32 y, i32 z) { driver.pushDistance = driver.pushDistance + LVec3{x, y, z}; }
