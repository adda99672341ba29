/*
 * Puts a kart on the track at the start or after it has left the track. Driver_PlaceAtSpawn picks
 * between three places: a free checkpoint, the edge of the given block, or the driver's place on
 * the grid. Checkpoints are tried one after the other along the track until one has ground and
 * room. Level data uses whole units, while driver positions carry eight more bits for fractions.
 */
#include "game/world/race/start_points.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/world/collision/coll.h"
#include "game/world/hazards/mover_colliders.h"
#include "game/world/race/checkpoints.h"
#include <algorithm>
#include <cstdlib>

namespace {
using namespace ids;

constexpr i32 Lift = 128, EdgeLift = 64, OtherKart = 32;  // OtherKart: least distance from other players' karts, in x and in z
constexpr u8 NoPoint = 255;

// Writes the previous position and rotation as well, so the jump doesn't look like movement. A
// coordinate of 10 is stored as 2560.
void place(Driver& driver, i32 x, i32 y, i32 z, const SVec3& angles) {
    driver.position = driver.previousPosition = {x << 8, y << 8, z << 8};
    driver.rotation = driver.previousRotation = angles;
}

void placeOnGrid(Driver& driver, const LevelHeader& level) {
    const StartPosition& start = Grid_PlaceOf(level, driver);
    // Adds a quarter turn of 1024 and wraps at 4096: an angle of 3500 becomes 4524 and then 428.
    place(driver, start.position.x, start.position.y, start.position.z, {start.angles.x, i16((start.angles.y + 1024) & 4095), start.angles.z});
}

bool hasGround(const SVec3& point) {
    const CollQuery& query = Coll_SearchColumn({point.x, point.y, point.z}, {.above = Lift, .below = Lift, .excluded = 0});
    // quadHits is tested first, as hitQuad means something only after a hit. A trigger isn't
    // ground to stand on.
    return query.quadHits && !(query.hitQuad->quadFlags & QuadFlag::Trigger);
}
bool isFree(const SVec3& point, const Driver& driver) {
    for (Thread* t = Game().threadBuckets[Bucket::Player].first; t; t = t->sibling) {
        const Driver* const other = t->object.as<Driver>();
        if (!other || other == &driver) continue;
        // Being too close along one axis is enough to refuse the point: a kart 500 units away in x
        // but 10 in z still blocks it.
        if (std::abs((other->position.x >> 8) - point.x) < OtherKart || std::abs((other->position.z >> 8) - point.z) < OtherKart) return false;
    }
    return true;
}
// Sine and cosine are scaled by 4096. A negative distance goes backwards, and the height stays
// that of the given point.
SVec3 ahead(const SVec3& point, i16 yaw, i32 distance) {
    const SinCos way = Math_SinCos(yaw);
    return {i16(point.x + way.sine * distance / 4096), point.y, i16(point.z + way.cosine * distance / 4096)};
}
// Right below a ledge the camera would have to stand over the kart and look straight down. So the kart gets its place a little further on.
SVec3 awayFromLedge(const SVec3& point, i16 yaw) {
    constexpr i32 Room = 280, Range = 400;
    const SVec3 behind = ahead(point, yaw, -Room), further = ahead(point, yaw, Room);
    const CollQuery& ground = Coll_SearchColumn({behind.x, behind.y, behind.z}, {.above = Range, .below = Range, .excluded = 0});
    // Ground more than 128 units above the point, 280 units behind it, counts as a ledge. This is
    // worked out before hasGround starts another search, since `ground` is only a reference to a
    // result.
    const bool isLedge = ground.quadHits && ground.hitPoint.y > point.y + Lift;
    return isLedge && hasGround(further) ? further : point;
}
bool placeOnTrack(Driver& driver, const LevelHeader& level, u8 first) {
    const std::span<const Checkpoint> points = Track_Checkpoints(&level);
    u32 at = first;
    // Follows the links from point to point. The count stops the walk after as many tries as there
    // are points, even if the links form a ring, and a number out of range ends it early.
    for (u32 tried = 0; tried < points.size() && at < points.size(); ++tried, at = points[at].next) {
        const Checkpoint& point = points[at];
        // A point without a valid successor is compared with itself, so both differences are 0.
        const SVec3& next = point.next < points.size() ? points[point.next].position : point.position;
        const i16 yaw = i16(Math_Atan2(next.x - point.position.x, next.z - point.position.z));
        const SVec3 spot = awayFromLedge(point.position, yaw);
        if (!hasGround(spot) || !isFree(spot, driver)) continue;
        place(driver, spot.x, spot.y + Lift, spot.z, {0, yaw, 0});
        return true;
    }
    return false;
}
// Puts the kart at a free checkpoint, or on the grid, for example in a hub.
void placeWithoutGround(Driver& driver, const LevelHeader& level) {
    // A last checkpoint of 0 counts as none and leads to the grid.
    const bool isOnHisWay = driver.lastCheckpoint && !(Game().gameMode & GameMode::Hub);
    if (!isOnHisWay || !placeOnTrack(driver, level, driver.lastCheckpoint)) placeOnGrid(driver, level);
}
void placeOnEdge(Driver& driver, const LevelMesh& mesh, const LevelBlock& block) {
    const LevelVertex* const vertices = mesh.vertices;
    // Vertex numbers outside the mesh leave the driver where he is.
    if (!vertices || block.vertex[0] >= mesh.vertexCount || block.vertex[3] >= mesh.vertexCount) return;
    const SVec3 &a = vertices[block.vertex[0]].position, &b = vertices[block.vertex[3]].position;
    // The middle of the edge between vertices 0 and 3: halving and the scale of 256 combine to
    // 128. With x at 100 and 200 the result is 300 * 128 = 38400, which is 150 units. The height
    // gets another 64 units. Rotation and previous position aren't touched.
    driver.position = {(a.x + b.x) * 128, (a.y + b.y + 2 * EdgeLift) * 128, (a.z + b.z) * 128};
}
bool holdsKart(const LevelBlock& block) { return !MoverColliders_PlatformOf(&block) && !Block_IsFall(block); }
}  // namespace

// The wall flag has to be absent: a block with both flags isn't a fall.
bool Block_IsFall(const LevelBlock& block) { return (block.quadFlags & (QuadFlag::FallOrGrid | QuadFlag::Wall)) == QuadFlag::FallOrGrid; }

const StartPosition& Grid_PlaceOf(const LevelHeader& level, const Driver& driver) {
    const auto isZero = [](const SVec3& v) { return !v.x && !v.y && !v.z; };
    const auto isFilled = [isZero](const StartPosition& start) { return !isZero(start.position) || !isZero(start.angles); };
    // The slot is limited to the last start position, so a high number can't leave the array.
    const auto* const own = std::begin(level.start) + std::min<std::size_t>(Game().race.gridSlots[driver.driverId & 7], std::size(level.start) - 1);
    // Searches from the driver's own position onwards and takes the first that isn't entirely
    // zero. If slot 5 is empty and slot 6 is filled, the driver gets slot 6.
    const auto* const next = std::find_if(own, std::end(level.start), isFilled);
    return next == std::end(level.start) ? level.start[0] : *next;  // a hub may have only the first position
}

void Driver_PlaceAtSpawn(Driver& driver, const LevelBlock* block) {
    const LevelHeader* const level = Game().level;
    const LevelMesh* const mesh = Coll_LevelMesh();
    if (!mesh || !mesh->vertices) return;
    // in a hub `checkpoint` holds HubZone bits, not the number of a checkpoint
    const bool hasPoint = block && block->checkpoint != NoPoint && !(Game().gameMode & GameMode::Hub);
    // In a level with this flag, a block marked FallOrGrid is treated like no block at all, and
    // its own checkpoint isn't used.
    const bool chained = level->flags & LevelFlag::NearLod;
    if (!block || (chained && (block->quadFlags & QuadFlag::FallOrGrid)))
        placeWithoutGround(driver, *level);
    else if (!hasPoint || !placeOnTrack(driver, *level, block->checkpoint))
        holdsKart(*block) ? placeOnEdge(driver, *mesh, *block) : placeWithoutGround(driver, *level);
    // Not every driver has a camera, so the id is checked against the array first.
    if (driver.driverId < std::size(Game().cameras)) Game().cameras[driver.driverId].flags |= CameraFlag::Publish;
}
