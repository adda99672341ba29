/*
 * Sets up karts in a race and runs weapons on them without the full game loop. The constructor
 * prepares models, the homing list and the ranks before the first step, and lets the karts settle.
 * After that a test places and arms karts, calls `step`, and asks `suffered`, `find` or
 * `Pools_InUse` what came of it.
 */
#include "tests/support/weapon_scene.h"
#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "game/engine/controller.h"
#include "game/engine/fixed_math.h"
#include "game/engine/mempack.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_states.h"

using namespace ids;

void Weapons_GiveModels() {
    for (int id = 0; id < ModelRowCount; ++id) {
        // The records come from the game's own memory, and nothing here frees them.
        auto* const model = static_cast<ModelRecord*>(AllocMem(sizeof(ModelRecord)));
        *model = {};
        model->id = i16(id);
        Game().modelTable[id] = model;
    }
}

WeaponScene::WeaponScene(int karts, bool sixtyFrames, int level) : KartScene(level, karts, sixtyFrames) {
    GameState& game = Game();
    game.overlayIndex = Overlay::Race;
    Globals().controllers = &Pad_Controllers();
    Weapons_GiveModels();
    HomingList_Reset(game);
    lead(0);
    // The qualified call moves only the karts; the threads don't run yet.
    for (int i = 0; i < 30; ++i) KartScene::step();  // gives the karts time to land on the ground
}

// The order matters: the karts move, their instances follow, and then the threads run and find the
// karts in this frame's places.
void WeaponScene::step() {
    KartScene::step();
    for (const Ptr<Driver>& driver : Game().drivers)
        if (driver) {
            LVec3& at = driver->kartInstance->matrix.t;
            // Positions have 8 fraction bits, the matrix has none: 25600 becomes 100.
            at = {driver->position.x >> 8, driver->position.y >> 8, driver->position.z >> 8};
        }
    for (const ThreadBucket& bucket : Game().threadBuckets) Thread_RunTree(bucket.first);
    // Dead threads go last, when no tree is being walked any more.
    Thread_DestroyDeadInBuckets();
}

void WeaponScene::makeRobot(int number) {
    // The flag on the driver and the model of its thread both mark a robot, so they are set
    // together.
    kart(number).kartFlags |= KartFlag::ComputerDriven;
    kart(number).kartInstance->thread->modelIndex = Model::RobotKart;
}

// Sets `rank` and `driversByRank` together, so that they agree. With four karts, `lead(2)` gives
// the order 2, 0, 1, 3.
void WeaponScene::lead(int first) {
    GameState& game = Game();
    int place = 0;
    const auto take = [&](Driver& driver) { driver.rank = i16(place), game.driversByRank[place++] = &driver; };
    take(kart(first));
    for (const Ptr<Driver>& driver : game.drivers)
        if (driver && driver->driverId != first) take(*driver);
}

void WeaponScene::arm(int number, int weapon, int fruit) {
    kart(number).weaponKind = u8(weapon);
    kart(number).weaponCount = 1;
    kart(number).fruitCount = u8(fruit);
}

void WeaponScene::use(int number, int weapon, u32 flags) {
    arm(number, weapon, kart(number).fruitCount);
    // These kinds are passed on as `Missile`, while `weaponKind` still holds the kind that was
    // asked for.
    const bool shot = weapon == Weapon::Bomb || weapon == Weapon::Bomb3 || weapon == Weapon::Missile3;
    Kart_UseWeapon(&kart(number), shot ? int(Weapon::Missile) : weapon, flags);
    kart(number).weaponKind = Weapon::None;
}

void WeaponScene::putAhead(int number, int of, int distance, int side) {
    Driver &d = kart(number), &other = kart(of);
    // Sine and cosine are scaled by 4096. At yaw 0, a distance of 500 and a side of 100 add 500 to
    // z and 100 to x.
    const SinCos way = Math_SinCos(other.headingYaw);
    // Starts 100 units above the other kart, so that the search downwards also finds ground that
    // is somewhat higher.
    SVec3 at{i16((other.position.x >> 8) + (way.sine * distance + way.cosine * side) / 4096), i16((other.position.y >> 8) + 100),
             i16((other.position.z >> 8) + (way.cosine * distance - way.sine * side) / 4096)};
    Coll_FindGroundBelow(at);
    // Both positions are set, so that the jump doesn't look like a movement.
    d.position = d.previousPosition = {at.x << 8, at.y << 8, at.z << 8};
    d.rotation = {0, other.headingYaw, 0};
    Kart_StopMotion(d);
    d.kartInstance->matrix.t = {at.x, at.y, at.z};
}

// The first match wins, so a spinning kart that is also guarded is reported as spinning. The last
// step has already taken its ticks off the timers, so they are added back: 2368 left after a step
// of 32 gives "blown 2400".
std::string WeaponScene::suffered(int number) const {
    const Driver& d = *Game().drivers[number];
    const i32 ticks = Game().frameTicks;
    const std::string slow = d.clockTicks ? " slow " + std::to_string(d.clockTicks + ticks) : "";
    if (d.kartState == KartState::Blasted) return "blown " + std::to_string(d.stateTimer + ticks) + slow;
    if (d.kartState == KartState::Spinning) return "spins " + std::to_string(d.stateTimer + ticks) + slow;
    if (d.kartState == KartState::MaskGrabbed) return "gone " + std::to_string(d.stateTimer + ticks);
    if (d.robotFlags & RobotFlag::HitReaction) return "kind " + std::to_string(int(d.hitKind)) + slow;
    if (d.carriedObject) return "carries";
    return d.invulnerableTicks ? "guarded" : "";
}

// Searches a thread, then everything below it, then its next sibling, and returns the first match.
static Thread* findIn(Thread* first, int model) {
    for (Thread* thread = first; thread; thread = thread->sibling) {
        if (thread->modelIndex == model) return thread;
        if (Thread* const found = findIn(thread->child, model)) return found;
    }
    return nullptr;
}
Thread* WeaponScene::find(int bucket, int model) { return findIn(Game().threadBuckets[bucket].first, model); }

PoolUse Pools_InUse() {
    // Whatever isn't in the free list is in use: 96 items with 90 free means 6.
    const auto used = [](PoolId id) { return int(Pool_Of(id).itemCount) - Pool_Of(id).freeList.count; };
    return {used(PoolId::Thread), used(PoolId::Instance), used(PoolId::SmallStack) + used(PoolId::MediumStack), used(PoolId::Rain)};
}
