/*
 * Plays short staged scenes and checks what weapons do to karts, to each other and to the game's
 * pools. A test builds a fresh scene, places karts, uses weapons through the scene or calls the
 * game's functions directly, then steps and reads the drivers, threads and instances. The table of
 * rows crosses weapons with kinds of protection, and a hand-made platform stands in for moving
 * objects of the level. Tests about clean-up compare the pool counts before and after, so anything
 * that is taken and not returned shows up. Durations are written for 30 steps a second, and
 * scene.frames converts them for scenes at 60.
 */
#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/pad.h"
#include "game/engine/controller.h"
#include "game/engine/game_globals.h"
#include "game/engine/mempack.h"
#include "game/engine/view/camera_view.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_states.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_laps.h"
#include "game/world/weapons/blasts.h"
#include "game/world/weapons/burst_views.h"
#include "game/world/weapons/cloud.h"
#include "game/world/weapons/dropped_weapon.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/mask.h"
#include "game/world/weapons/moving_explosive.h"
#include "game/world/weapons/shield.h"
#include "game/world/weapons/weapon_objects.h"
#include "game/world/weapons/weapon_roulette.h"
#include "tests/support/weapon_scene.h"
#include <gtest/gtest.h>

#include <cstdio>
#include <string>

using namespace ids;

namespace {
constexpr int User = 0, Victim = 1, Second = 30;

// The order is that of the columns in Row::expected, and GuardCount is their number. A new kind
// must go before GuardCount and needs a new entry in every row.
enum Guard { Plain, WithShield, WithMask, Invisible, Squashed, Robot, GuardCount };

// Gives the victim its protection. Plain has no case of its own and falls to the default, which
// leaves the kart as it is.
void protect(WeaponScene& scene, int guard) {
    switch (guard) {
    case WithShield: return scene.use(Victim, Weapon::Shield);
    case WithMask: return scene.use(Victim, Weapon::Mask);
    case Invisible: return scene.use(Victim, Weapon::Invisibility);
    case Squashed: scene.kart(Victim).effectTimerA = 3840; return;
    case Robot: return scene.makeRobot(Victim);
    default: return;
    }
}

// Returns the first thing that the victim suffers, or "-" after three seconds without anything. As
// the first report wins, a plain crate gives "carries", although it would explode later.
std::string outcome(WeaponScene& scene, int weapon, int guard) {
    const bool dropped = weapon == Weapon::Tnt || weapon == Weapon::Potion;
    // Crates and potions are left 128 units behind their user, so the victim is put right there;
    // for everything else it waits 700 units ahead.
    scene.putAhead(Victim, User, dropped ? -128 : 700);
    protect(scene, guard);
    scene.use(User, weapon);
    for (int frame = 0; frame < scene.frames(3 * Second); ++frame) {
        scene.step();
        if (const std::string found = scene.suffered(Victim); !found.empty()) return found;
    }
    return "-";
}

struct Row {
    int weapon, fruit;
    const char* expected[GuardCount];
};
// The entries follow the order of Guard. For a robot the text gives the number of the hit kind
// instead of a state: 2 where other karts are blown up, 1 where they spin.
constexpr const char* Blown[] = {"blown 2400", "guarded", "-", "blown 2400", "blown 2400", "kind 2"};
// An array can't initialise another array in C++, so the macro spells out the six entries for each
// row.
#define BLOWN                                                                                                                                                  \
    { Blown[0], Blown[1], Blown[2], Blown[3], Blown[4], Blown[5] }
#define NOTHING                                                                                                                                                \
    { "-", "-", "-", "-", "-", "-" }
// A crate without juice is carried by most karts but blows up a squashed one at once, while a
// juiced crate blows up the unprotected ones directly. Juice doesn't change what a potion does
// here, but it raises the clock's slowing from 7680 to 11520.
constexpr Row Rows[] = {
    {Weapon::Turbo, 0, NOTHING},
    {Weapon::Bomb, 0, BLOWN},
    {Weapon::Missile, 0, BLOWN},
    {Weapon::Tnt, 0, {"carries", "guarded", "-", "carries", "blown 2400", "carries"}},
    {Weapon::Tnt, JuicedFruit, BLOWN},
    {Weapon::Potion, 0, {"spins 960", "guarded", "-", "spins 960", "spins 960", "kind 1"}},
    {Weapon::Potion, JuicedFruit, {"spins 960", "guarded", "-", "spins 960", "spins 960", "kind 1"}},
    {Weapon::Spring, 0, NOTHING},
    {Weapon::Shield, 0, NOTHING},
    {Weapon::Mask, 0, NOTHING},
    {Weapon::Clock, 0, {"spins 960 slow 7680", "guarded", "-", "spins 960 slow 7680", "spins 960 slow 7680", "kind 1 slow 7680"}},
    {Weapon::Clock, JuicedFruit, {"spins 960 slow 11520", "guarded", "-", "spins 960 slow 11520", "spins 960 slow 11520", "kind 1 slow 11520"}},
    {Weapon::WarpBall, 0, BLOWN},
    {Weapon::Bomb3, 0, BLOWN},
    {Weapon::Missile3, JuicedFruit, BLOWN},
    {Weapon::Invisibility, 0, NOTHING},
    {Weapon::SuperEngine, 0, NOTHING},
};
#undef BLOWN
#undef NOTHING

// Two frame rates, 17 rows and 6 guards make 204 scenes. Each has its own WeaponScene, so no
// effect can leak from one case into the next.
TEST(Weapon, EveryWeaponOnEveryVictim) {
    for (const bool sixty : {false, true})
        for (const Row& row : Rows)
            for (int guard = 0; guard < GuardCount; ++guard) {
                WeaponScene scene(2, sixty);
                // Warp balls go for karts that are ahead in the race, so the victim has to lead in
                // rank too; its position alone isn't enough.
                scene.lead(Victim);
                scene.kart(User).fruitCount = u8(row.fruit);
                const std::string found = outcome(scene, row.weapon, guard);
                EXPECT_EQ(found, row.expected[guard]) << "weapon " << row.weapon << " fruit " << row.fruit << " guard " << guard << " at 60: " << sixty;
            }
}

TEST(Weapon, AHitEndsTheBoost) {
    WeaponScene scene(2);
    scene.makeRobot(Victim);
    // The first kart is driven by a player and the second by a robot, so both ways of taking a hit
    // must empty the reserves.
    for (const int kart : {User, Victim}) {
        Driver& d = scene.kart(kart);
        Kart_AddTurbo(&d, 2400, 0, 256);
        EXPECT_TRUE(Kart_ApplyHit(&d, HitKind::SpinOut, &d, HitReason::Bomb));
        EXPECT_EQ(d.reserves, 0) << kart;
        EXPECT_EQ(d.bombHitsLanded, 0) << "it was its own bomb";
    }
}

TEST(Weapon, ThreeOfAKindAreThreeShots) {
    for (const auto& [weapon, count] : {std::pair{Weapon::Missile, 1}, {Weapon::Missile3, 3}, {Weapon::Bomb3, 3}}) {
        WeaponScene scene(1);
        Roulette_Give(scene.kart(User), weapon);
        // Five presses are more than the largest supply, so the extra ones show that nothing more
        // is fired. The button is let go between them to make each a new press.
        for (int press = 0; press < 5; ++press) {
            scene.hold(User, PadBit::Circle);
            scene.run(2);
            scene.hold(User, 0);
            scene.run(Second);
        }
        EXPECT_EQ(scene.kart(User).shotsFired, count) << weapon;
    }
}

TEST(Weapon, TwelveShotsAndTheThirteenthWaits) {
    WeaponScene scene(1);
    Driver& d = scene.kart(User);
    // Odd numbers fire missiles and even ones bombs, so the limit is shown to cover both kinds
    // together.
    for (int i = 0; i < MostShots; ++i) scene.use(User, i & 1 ? Weapon::Missile : Weapon::Bomb);
    EXPECT_EQ(Game().race.liveShotCount, MostShots);
    const auto before = scene.inUse();
    scene.use(User, Weapon::Missile);
    // A refused shot must take nothing from any pool, and it must not count as fired either.
    EXPECT_EQ(scene.inUse(), before);
    EXPECT_EQ(d.shotsFired, MostShots);
    // Waits until at least one shot has ended, for 1800 steps at most, since a free place is all
    // that the next shot needs.
    for (int i = 0; i < 60 * Second && Game().race.liveShotCount == MostShots; ++i) scene.step();
    EXPECT_LT(Game().race.liveShotCount, MostShots);
    scene.use(User, Weapon::Missile);
    EXPECT_EQ(d.shotsFired, MostShots + 1);
}

// Counts the frames in which the victim carries a crate that is ticking, until it blows up. The
// pointer is tested before the crate's object is read, because the kart carries nothing at first.
int tickingFrames(bool sixty) {
    WeaponScene scene(2, sixty);
    scene.putAhead(Victim, User, -128);
    scene.use(User, Weapon::Tnt);
    Driver& d = scene.kart(Victim);
    int frames = 0;
    for (int i = 0; i < scene.frames(10 * Second) && d.kartState != KartState::Blasted; ++i) {
        scene.step();
        frames += d.carriedObject && Thread_Object<DroppedWeapon>(d.carriedObject->thread)->tickCount > 0;
    }
    return frames;
}
TEST(Weapon, ThreeSecondsOfATickingCrate) {
    // Three seconds are 90 frames here and 180 at 60 frames a second. The allowed error doubles
    // too, so it stays the same in time.
    EXPECT_NEAR(tickingFrames(false), 3 * Second, 1);
    EXPECT_NEAR(tickingFrames(true), 6 * Second, 2);
}

// A platform whose collider replaces those of the level's objects.
class Platform {
public:
    // Needs a loaded level, so the scene must be built first. The memory is cleared before use,
    // the definition is linked to the live instance, and every leaf of the collision mesh is
    // pointed at the same two records. Only the first is ever filled; the second stays zero. The
    // value 4096 stands for 1.0, which gives the platform a matrix without rotation.
    Platform() {
        definition = {};
        definition.live = &instance;
        colliders[0] = colliders[1] = {};
        instance.matrix = {};
        for (int i = 0; i < 3; ++i) instance.matrix.m[i][i] = 4096;
        const LevelMesh& mesh = *Coll_LevelMesh();
        for (u32 i = 0; i < mesh.nodeCount; ++i)
            if (CollNode& node = mesh.nodes.get()[i]; node.flags & 1) node.leaf.colliders = colliders;
    }
    // Moves the instance and its collider together. The box reaches 40 units from the centre on
    // every side, so a platform at height 100 has its top at 140. A test that changes only the
    // instance's matrix leaves the collider where it was.
    void placeAt(const SVec3& at) {
        constexpr u8 Solid = 0x40, Kind = 7;
        constexpr i16 Radius = 40;
        instance.matrix.t = {at.x, at.y, at.z};
        InstanceCollider& c = colliders[0];
        c.flags = Solid, c.kind = Kind, c.radius = Radius, c.centre = at, c.owner = &definition;
        c.boxMin = {i16(at.x - Radius), i16(at.y - Radius), i16(at.z - Radius)};
        c.boxMax = {i16(at.x + Radius), i16(at.y + Radius), i16(at.z + Radius)};
    }
    Instance& instance = *Birth3D(nullptr, "platform", nullptr);

private:
    InstanceDef& definition = *static_cast<InstanceDef*>(AllocMem(sizeof(InstanceDef)));
    InstanceCollider* colliders = static_cast<InstanceCollider*>(AllocMem(2 * sizeof(InstanceCollider)));
};

TEST(Weapon, CratesRideMovingPlatforms) {
    WeaponScene scene(1);
    Platform platform;
    const Matrix& kart = scene.kart(User).kartInstance->matrix;  // the crate is placed 128 units behind the kart
    // The third column of the matrix points forward with a length of 4096, and 4096 / 32 is 128.
    // Subtracting it gives the place where the crate will be put down.
    platform.placeAt({i16(kart.t.x - kart.m[0][2] / 32), i16(kart.t.y), i16(kart.t.z - kart.m[2][2] / 32)});

    scene.use(User, Weapon::Tnt);
    Thread* const crate = scene.find(Bucket::Mine, Model::TntCrate);
    ASSERT_TRUE(crate);
    ASSERT_FALSE(crate->flags & ThreadFlag::Dead) << "only other objects set it off";
    // This is a copy, while the reference below keeps following the crate, so the two can be
    // compared after each step.
    const LVec3 from = crate->instance->matrix.t;
    LVec3& way = platform.instance.matrix.t;
    // Only the matrix moves and not the collider: the crate must follow the instance that it rests
    // on.
    way.x += 300, way.y += 200, way.z -= 900;
    scene.step();
    const LVec3& at = crate->instance->matrix.t;
    EXPECT_NEAR(at.x, from.x + 300, 1);
    EXPECT_NEAR(at.y, from.y + 200, 1);
    EXPECT_NEAR(at.z, from.z - 900, 1);
    // The platform went up by 200 before and now goes down by 500, which leaves the crate 300
    // below its start.
    way.y -= 500;
    scene.step();
    EXPECT_NEAR(at.y, from.y - 300, 1) << "also downwards";
}

TEST(Weapon, ABombRollsOverAPlatform) {
    for (const i16 above : {0, 200}) {  // 0: the bomb rolls over the platform; 200: the platform is too high and stops the bomb
        WeaponScene scene(1);
        Platform platform;
        scene.use(User, Weapon::Bomb);
        Thread* const bomb = scene.find(Bucket::Player, Model::Bomb);
        ASSERT_TRUE(bomb);
        const LVec3& at = bomb->instance->matrix.t;
        const SVec3& way = Thread_Object<MovingExplosive>(bomb)->velocity;
        // The platform is put where the bomb will be after one step. Its top is then level with
        // the bomb for 0, since -40 and +40 cancel out, and 200 units above it for the other case.
        platform.placeAt({i16(at.x + way.x), i16(at.y - 40 + above), i16(at.z + way.z)});  // the platform's top is 40 units above its position
        scene.step();
        EXPECT_EQ(bool(bomb->flags & ThreadFlag::Dead) || !scene.find(Bucket::Player, Model::Bomb), above > 0);
    }
}

TEST(Weapon, TheStickChoosesTheDirectionOfAWeapon) {
    // The stick gives 0 when it is pushed up, 128 in the middle and 255 when it is pulled down.
    // Each weapon has its own default: in the middle, the bomb goes forward and the potion stays
    // behind.
    for (const int vertical : {0, 128, 255}) {
        WeaponScene scene(1);
        Pad_Controllers().pads[User].vertical = i16(vertical);
        scene.use(User, Weapon::Bomb);
        scene.kart(User).speed = 8000;
        scene.use(User, Weapon::Potion);
        Thread *const bomb = scene.find(Bucket::Player, Model::Bomb), *const potion = scene.find(Bucket::Mine, Model::PotionGreen);
        ASSERT_TRUE(bomb && potion);
        EXPECT_EQ(bool(Thread_Object<MovingExplosive>(bomb)->flags & ShotFlag::Backward), vertical == 255);
        EXPECT_EQ(bool(Thread_Object<DroppedWeapon>(potion)->moveFlags & DropFlag::Thrown), vertical == 0);
        EXPECT_EQ(bool(scene.find(Bucket::Follower, Model::PotionGreen)), vertical != 0) << "only a weapon that stays behind has a copy";
    }
}

TEST(Weapon, AThrownPotionRidesOnThePlatformThatItHits) {
    WeaponScene scene(1);
    Platform platform;
    scene.use(User, Weapon::Potion, LaunchFlag::Forward);
    Thread* const potion = scene.find(Bucket::Mine, Model::PotionGreen);
    ASSERT_TRUE(potion);
    const LVec3& at = potion->instance->matrix.t;
    const DroppedWeapon& weapon = *Thread_Object<DroppedWeapon>(potion);
    // Positions of karts have eight fraction bits, and those of instances have none, so they are
    // shifted before the two are compared.
    const i32 ground = scene.kart(User).position.y >> 8;
    for (int i = 0; i < 3 * Second && !weapon.carrierQuad; ++i) {
        const i32 step = weapon.moveFlags & DropFlag::Thrown ? 1 : 0;  // a flying potion moves before it looks for the platform
        // The platform is moved under the potion again before every step, at the place where the
        // search for ground will happen. Its collider and its matrix agree until the potion has
        // settled, so the later shift by 300 is the only ride that is measured.
        platform.placeAt({i16(at.x + step * weapon.velocity.x), i16(ground + 60), i16(at.z + step * weapon.velocity.z)});
        scene.step();
    }
    ASSERT_TRUE(weapon.carrierQuad);
    EXPECT_GT(at.y, ground + 60);
    const LVec3 from = at;
    platform.instance.matrix.t.x += 300;
    scene.step();
    EXPECT_NEAR(at.x, from.x + 300, 1);
}

TEST(Weapon, APlayerInsideAnExplosionSeesOnlyThatOne) {
    // One missile serves as the source of both explosions: it is moved to x = 4000 and then to x =
    // 10, and an explosion is born at each place. The camera stands at x = 0, so only the second
    // one surrounds it.
    WeaponScene scene(1);
    CameraView& view = Game().viewRecords[0];
    view.cameraMatrix = {{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0, {}};
    view.projectionDistance = 300;
    view.position = {0, 500, 0};
    view.fade = 4096;
    scene.use(User, Weapon::Missile);
    Thread* const missile = scene.find(Bucket::Tracking, Model::Missile);
    ASSERT_TRUE(missile);
    for (const i32 x : {4000, 10}) {
        missile->instance->matrix.t = {x, 548, 0};
        Explosion_Spawn(*missile->instance);
    }
    Thread* const first = Game().threadBuckets[Bucket::Burst].first;
    const auto countSeen = [&] {
        // The views have to be updated before counting, because that is what decides which bursts
        // get a view pointer.
        Burst_UpdateViews();
        int seen = 0;
        for (Thread* t = first; t; t = t->sibling) seen += bool(t->instance->views()[0].view);
        return seen;
    };
    EXPECT_EQ(countSeen(), 1);
    EXPECT_EQ(view.fade, 4096) << "not yet";
    // The fade doesn't react while the animation is at its first frame, so every burst is moved on
    // by one by hand.
    for (Thread* t = first; t; t = t->sibling) t->instance->animFrame = 1;
    EXPECT_EQ(countSeen(), 1);
    // The distance along x is 10, and each unit takes away 8: 8191 - 80 is 8111, which is above
    // the normal 4096. The height difference of 48 has no part in it.
    EXPECT_EQ(view.fade, 8191 - 10 * 8);
    // From here the bursts are 7000 and 3010 units away along x. The camera is inside neither of
    // them, so both are seen again.
    view.position.x = -3000;
    EXPECT_EQ(countSeen(), 2);
}

TEST(Weapon, ACrateThatWentOffFreesItsPlaceOnTheTrack) {
    WeaponScene scene(1);
    scene.use(User, Weapon::Tnt);
    EXPECT_EQ(Drops().taken.count, 1);
    // The crate is set off by hand, as nobody drives into it. Its place must be given back within
    // two steps, or later weapons would find it still taken.
    Explosive_Detonate(scene.find(Bucket::Mine, Model::TntCrate));
    scene.run(2);
    EXPECT_EQ(Drops().taken.count, 0);
}

TEST(Weapon, HopsShakeACrateOff) {
    WeaponScene scene(2);
    scene.putAhead(Victim, User, -128);
    scene.use(User, Weapon::Tnt);
    Driver& d = scene.kart(Victim);
    scene.run(Second);
    ASSERT_TRUE(d.carriedObject);
    for (int i = 0; i < 4 * Second && d.carriedObject; ++i) {
        // The button is down for two frames and up for four, so each group of six is one new hop.
        // Holding it all the time would be a single press.
        scene.hold(Victim, i % 6 < 2 ? PadBit::R1 : 0);
        scene.step();
    }
    scene.run(2);
    EXPECT_FALSE(d.carriedObject);
    // An explosion would also take the crate off the head, so the kart's state has to show that it
    // was the hops.
    EXPECT_NE(d.kartState, KartState::Blasted);
}

TEST(Weapon, ShieldFadesAndAJuicedOneLasts) {
    for (const int fruit : {0, JuicedFruit}) {
        WeaponScene scene(1);
        Driver& d = scene.kart(User);
        d.fruitCount = u8(fruit);
        scene.use(User, Weapon::Shield);
        ASSERT_TRUE(d.shieldInstance);
        const i16 fresh = d.shieldInstance->fade;
        // A timed shield lasts 11520 and loses 32 a step, which is 360 steps. After 330 of them
        // 960 is left, the last second, in which it fades. Two more seconds remove it, while a
        // juiced one has neither faded nor gone.
        scene.run((11520 - 960) / 32);
        ASSERT_TRUE(d.shieldInstance);
        EXPECT_EQ(d.shieldInstance->fade > fresh, fruit == 0);
        scene.run(2 * Second);
        EXPECT_EQ(bool(d.shieldInstance), fruit != 0);
    }
}

// Only the dark layer has the right size in all three rounds. When the others have the size of a
// crate or are missing, the coloured layer must fall back to the dark model, so the shield still
// appears.
TEST(Weapon, AShieldNeedsOnlyTheModelOfItsBubble) {
    constexpr i16 OfBubble = 6400, OfCrate = 1200, Missing = 0;
    for (const i16 size : {OfBubble, OfCrate, Missing}) {
        WeaponScene scene(1);
        for (const i32 id : {Model::ShieldDark, Model::ShieldPlain, Model::ShieldHighlight}) {
            auto* const lod = static_cast<ModelLod*>(AllocMem(sizeof(ModelLod)));
            *lod = {};
            lod->scale[0] = id == Model::ShieldDark ? OfBubble : size;
            Game().modelTable[id]->lods = lod;
            // The size is written through the table entry first and the entry is emptied
            // afterwards; the other way round there would be no record to write to.
            if (!lod->scale[0]) Game().modelTable[id] = nullptr;
        }
        scene.use(User, Weapon::Shield);
        const Instance* const shield = scene.kart(User).shieldInstance;
        ASSERT_TRUE(shield);
        const ModelRecord* const layer = Thread_Object<ShieldObject>(shield->thread)->colour->model;
        EXPECT_EQ(layer->id, size == OfBubble ? Model::ShieldPlain : Model::ShieldDark) << size;
    }
}

TEST(Weapon, ShieldAndMaskBlendAsTheirPicturesSay) {
    WeaponScene scene(1);
    for (const i32 weapon : {Weapon::Shield, Weapon::Mask}) scene.use(User, weapon);
    scene.run(Second);
    for (const ListNode* node = Game().pools[int(PoolId::Instance)].takenList.first; node; node = node->next) {
        const Instance& instance = *reinterpret_cast<const Instance*>(node);
        // Instances without a thread and those of the kart itself are left out. What remains
        // belongs to the two weapons and must have no blend bits set, so that the textures decide
        // how they blend.
        const bool isPart = instance.thread && instance.thread != scene.kart(User).kartInstance->thread;
        EXPECT_TRUE(!isPart || !(instance.flags & InstanceFlag::BlendMask)) << instance.name;
    }
}

TEST(Weapon, EmptyHandsThrowTheShield) {
    for (const auto& [fruit, model] : {std::pair{0, Model::ThrownTimedShield}, std::pair{JuicedFruit, Model::ThrownShield}}) {
        WeaponScene scene(1);
        scene.kart(User).fruitCount = u8(fruit);
        scene.use(User, Weapon::Shield);
        // The shield must be up and the hands empty before the button is pressed, as the same
        // button would otherwise use a weapon.
        scene.run(Second);
        scene.hold(User, PadBit::Circle);
        scene.step();
        EXPECT_FALSE(scene.kart(User).shieldInstance);
        EXPECT_TRUE(scene.find(Bucket::Player, model));
    }
}

TEST(Weapon, StrongPotionRainsAndASecondOneRenewsTheCloud) {
    WeaponScene scene(1);
    Driver& d = scene.kart(User);
    const auto before = scene.inUse();
    Kart_BirthCloud(&d);
    scene.run(2 * Second);
    const auto one = scene.inUse();
    Kart_BirthCloud(&d);
    // The second cloud must take over what the first one holds. Equal counts show that no thread,
    // instance or rain was taken again.
    EXPECT_EQ(scene.inUse(), one);
    EXPECT_EQ(one.rain, 1);
    EXPECT_EQ(Pool_Of(PoolId::Rain).takenList.first.as<RainCloud>()->streaks, 30);
    // Nine seconds have passed since the first cloud but only seven since the second. The cloud is
    // gone nine seconds after its renewal, so without that renewal it would be missing here
    // already.
    scene.run(7 * Second);
    EXPECT_TRUE(d.cloudThread);
    scene.run(2 * Second);
    EXPECT_FALSE(d.cloudThread);
    EXPECT_EQ(scene.inUse(), before);
}

TEST(Weapon, ABumpPassesTheCrateOnTheHead) {
    WeaponScene scene(2);
    const Driver &user = scene.kart(User), &victim = scene.kart(Victim);
    scene.putAhead(Victim, User, -128);
    scene.use(User, Weapon::Tnt);
    for (int i = 0; i < Second && !victim.carriedObject; ++i) scene.step();
    ASSERT_TRUE(victim.carriedObject);
    // At 30 units apart the karts touch during all 15 steps. A crate that changed over at every
    // touch would go back and forth, so it must stay with the user after the first time.
    scene.putAhead(Victim, User, 30);
    scene.run(Second / 2);
    EXPECT_TRUE(user.carriedObject);
    EXPECT_FALSE(victim.carriedObject) << "though they still touch";
}

TEST(Weapon, AKartWithACrateOnItsHeadCanShoot) {
    for (const i32 weapon : {Weapon::Missile, Weapon::Bomb}) {
        WeaponScene scene(2, weapon == Weapon::Bomb);  // at 30 frames a second, the bomb is never close enough to the crate to explode
        scene.putAhead(Victim, User, -128);
        scene.use(User, Weapon::Tnt);
        for (int i = 0; i < Second && !scene.kart(Victim).carriedObject; ++i) scene.step();
        ASSERT_TRUE(scene.kart(Victim).carriedObject);
        // The other kart is moved away behind the shooter, so it can't be what ends the shot.
        scene.putAhead(User, Victim, -2000);
        scene.use(Victim, weapon);
        scene.run(scene.frames(5));
        // The shot starts next to the crate on its owner's head and must still be flying, which
        // means that it wasn't set off by it.
        EXPECT_EQ(Game().race.liveShotCount, 1) << weapon;
    }
}

TEST(Weapon, LandingOnAKartFlattensIt) {
    WeaponScene scene(2);
    Driver &user = scene.kart(User), &victim = scene.kart(Victim);
    scene.putAhead(User, Victim, 0);
    // The user starts 200 units above the victim at the same place, so it comes down on top of it.
    user.position.y += 200 << 8;
    user.reserves = 960;
    scene.run(Second);
    EXPECT_EQ(user.squashHitsLanded, 1);
    EXPECT_TRUE(victim.effectTimerA);
}

TEST(Weapon, InvisibleKartIsSeenAgainInItsColours) {
    WeaponScene scene(1);
    const Instance& kart = *scene.kart(User).kartInstance;
    // Taken before any effect starts. A second use that saved the look of the already invisible
    // kart would give it back the wrong blend at the end.
    const u32 look = kart.flags & InstanceFlag::BlendMask;
    scene.use(User, Weapon::SuperEngine);
    scene.use(User, Weapon::Invisibility);
    scene.run(Second);
    scene.use(User, Weapon::Invisibility);  // the second use restarts the time for which the kart is invisible
    // A fade of 4096 is fully invisible and 0 is fully visible.
    EXPECT_EQ(kart.fade, 4096);
    scene.run(8 * Second);
    EXPECT_EQ(scene.kart(User).superEngineTicks, 0);
    EXPECT_EQ(kart.fade, 0);
    EXPECT_EQ(kart.flags & InstanceFlag::BlendMask, look);
}

TEST(Weapon, MaskLeavesWhenItsTimeIsOver) {
    WeaponScene scene(1);
    Driver& d = scene.kart(User);
    const auto before = scene.inUse();
    scene.use(User, Weapon::Mask);
    scene.run(Second);
    scene.use(User, Weapon::Mask);  // restarts the mask's time
    // The mask's time of 7680 falls by 32 a step, so it lasts 240 steps. After 239 it must still
    // be on, although 269 have passed since the first use.
    scene.run(7680 / 32 - 1);
    EXPECT_TRUE(d.kartFlags & KartFlag::MaskOn);
    scene.run(Second);
    EXPECT_FALSE(d.kartFlags & KartFlag::MaskOn);
    EXPECT_EQ(scene.inUse(), before);
}

TEST(Weapon, AMaskThatIsUsedOnTheWayBackStaysForItsTime) {
    WeaponScene scene(1);
    Driver& d = scene.kart(User);
    const auto before = scene.inUse();
    // The kart is first carried back to the track by a mask, and the weapon is used five steps
    // into that ride. The end of the ride must not take away the mask that now has time of its
    // own.
    Kart_UseMask(d.kartInstance->thread, &d);
    scene.run(5);
    scene.use(User, Weapon::Mask);
    scene.run(2 * Second);
    EXPECT_EQ(d.kartState, KartState::Standing);
    EXPECT_TRUE(d.kartFlags & KartFlag::MaskOn);
    scene.run(7 * Second);
    EXPECT_FALSE(d.kartFlags & KartFlag::MaskOn);
    EXPECT_EQ(scene.inUse(), before);
}

TEST(Weapon, TheMaskLeavesTheArenaWithItsKart) {
    WeaponScene scene(1);
    Driver& d = scene.kart(User);
    const auto before = scene.inUse();
    Game().gameMode |= GameMode::Battle | GameMode::BattleLives;  // the kart has no life left
    Kart_UseMask(d.kartInstance->thread, &d);
    scene.run(5);
    scene.use(User, Weapon::Mask);
    // The kart is hidden instead of being put back, and the mask that was used on the way has no
    // kart to protect. Equal counts show that it left too.
    scene.run(2 * Second);
    EXPECT_TRUE(d.kartInstance->flags & InstanceFlag::Hidden);
    EXPECT_EQ(scene.inUse(), before);
}

// Even with few free items in a pool, each weapon must return everything that it has taken.
TEST(Weapon, EmptyPoolsSkipEffects) {
    for (const PoolId pool : {PoolId::Instance, PoolId::Thread, PoolId::SmallStack, PoolId::MediumStack})
        for (const int left : {0, 1, 2, 3})
            for (int weapon = 0; weapon < WeaponKindsBattle; ++weapon) {
                WeaponScene scene(2);
                scene.lead(Victim);
                scene.putAhead(Victim, User, weapon == Weapon::Tnt || weapon == Weapon::Potion ? -128 : 700);
                // Odd weapon numbers are used with juice and even ones without, which tries both
                // without doubling the number of scenes.
                scene.kart(User).fruitCount = weapon & 1 ? JuicedFruit : 0;
                while (Pool_Of(pool).freeList.count > left) Pool_Take(Pool_Of(pool));
                // Counted after the pool has been drained, so the items taken by the loop above
                // are part of both sides. The scene itself is built before, with full pools.
                const auto before = scene.inUse();
                scene.use(User, weapon);
                scene.run(14 * Second);
                if (scene.kart(User).shieldInstance) continue;  // a juiced shield has no time limit
                EXPECT_EQ(scene.inUse(), before) << "pool " << int(pool) << " left " << left << " weapon " << weapon;
            }
}

TEST(Weapon, HitsAreCounted) {
    WeaponScene scene(2);
    Driver &user = scene.kart(User), &victim = scene.kart(Victim);
    EXPECT_EQ(Kart_ApplyHit(&victim, HitKind::SpinOut, &user, HitReason::Missile), 1);
    // The state is put back to driving so that the second hit meets a kart that can be hit again.
    // Both fall within one popup, which therefore shows 2.
    scene.kart(Victim).kartState = KartState::Driving;
    EXPECT_EQ(Kart_ApplyHit(&victim, HitKind::SpinOut, &user, HitReason::Bomb), 1);
    EXPECT_EQ(user.hitPopupValue, 2);
    EXPECT_EQ(user.missileHitsLanded + user.bombHitsLanded, 2);
    EXPECT_EQ(victim.hitsFromDriver[User], 2);
    EXPECT_EQ(user.hitsOnDriver[Victim], 2);

    Game().gameMode = GameMode::Battle | GameMode::BattlePoints;
    Game().battle.teams[User] = 1;
    const struct {
        Driver& hit;
        u8 team;  // of the victim
        i32 shown;
    } cases[] = {{victim, 2, 1}, {victim, 1, -1}, {user, 2, -1}};
    for (const auto& c : cases) {
        Game().battle.teams[Victim] = c.team;
        const i32 before = Game().battle.scores[1];
        // Ends the popup of the previous case; otherwise the new value would be added to the old
        // one.
        user.hitPopupFrames = 0;
        c.hit.kartState = KartState::Driving;
        Kart_ApplyHit(&c.hit, HitKind::SpinOut, &user, HitReason::Bomb);
        EXPECT_EQ(user.hitPopupValue, c.shown);
        EXPECT_EQ(Game().battle.scores[1] - before, c.shown) << "what is shown is what the team gets";
    }

    victim.kartState = KartState::MaskGrabbed;
    victim.pendingHitKind = HitKind::SpinOut;
    // A kart in the mask's grip can't be hit, and the hit that was still waiting for it is dropped
    // as well.
    EXPECT_EQ(Kart_ApplyHit(&victim, HitKind::BlownUp, &user, HitReason::Bomb), 0);
    EXPECT_EQ(victim.pendingHitKind, 0);
}

// At a wall, the victim can't move away.
TEST(Weapon, ATouchWithTheMaskIsOneHit) {
    for (const bool atWall : {false, true}) {
        WeaponScene scene(2);
        Driver& user = scene.kart(User);
        if (atWall) user.position = {0, 20 << 8, -3600 * 256}, user.rotation.y = 2048, Kart_StopMotion(user);
        // At the wall the victim is put 420 units ahead, between the user and the wall, so the two
        // keep touching. On open ground 60 units are enough for a touch.
        scene.putAhead(Victim, User, atWall ? 420 : 60);
        scene.use(User, Weapon::Mask);
        if (atWall) Kart_PointAlongWay(user, 12000);
        for (int frame = 0; frame < 3 * Second; ++frame) {
            scene.hold(User, PadBit::Cross);
            scene.step();
        }
        EXPECT_EQ(user.hitsOnDriver[Victim], 1) << atWall;
    }
}

TEST(Weapon, EveryMaskStrikesASpinningKartOnce) {
    constexpr int Other = 2;
    WeaponScene scene(3);
    Driver& victim = scene.kart(Victim);
    // The two users end up 1000 and 3000 units ahead of the victim, too far to touch it. The only
    // rams are therefore the calls made below.
    for (const int user : {User, Other}) scene.use(user, Weapon::Mask), scene.putAhead(user, Victim, 1000 * (user + 1));
    for (const int hits : {1, 2}) {
        Kart_ApplyHit(&victim, HitKind::SpinOut, nullptr, HitReason::Other);
        for (int frame = 0; frame < 2 * Second; ++frame) {
            scene.step();
            // Each user rams in all 60 frames, yet only one ram for each of them may count while
            // the spin lasts. The second round must count again, so the memory of who struck has
            // to end with the spin.
            for (const int user : {User, Other}) Kart_ApplyHit(&victim, HitKind::SpinOut, &scene.kart(user), HitReason::MaskRam);
        }
        for (const int user : {User, Other}) EXPECT_EQ(scene.kart(user).hitsOnDriver[Victim], hits) << user;
        scene.run(2 * Second);
        EXPECT_NE(victim.kartState, KartState::Spinning);
    }
}

TEST(Weapon, AKartThatIsSquashedAtAWallSpins) {
    WeaponScene scene(1);
    Driver& kart = scene.kart(User);
    kart.fruitCount = 10;
    Kart_EnterBumpedState(kart.kartInstance->thread, &kart);
    Kart_ApplyHit(&kart, HitKind::Squished, nullptr, HitReason::Other);
    scene.step();
    // The lost fruit is the sign that the hit took effect, although the kart was already in the
    // bumped state when it came.
    EXPECT_EQ(kart.fruitCount, 9);
}

TEST(Weapon, ALongTouchTakesOnlyOneFruit) {
    for (const i32 hit : {HitKind::Torched, HitKind::Squished, HitKind::SpinOut}) {
        WeaponScene scene(1);
        Driver& kart = scene.kart(User);
        kart.fruitCount = 10;
        for (int frame = 0; frame < 10; ++frame) {
            Kart_ApplyHit(&kart, hit, nullptr, HitReason::Other);
            // Set after the hit and before the step, so it replaces the state that the hit may
            // have asked for. Even this change in the middle must not cost a second fruit.
            if (frame == 5) kart.steps[DriverSlot::EnterState] = callback<Kart_EnterBumpedState>;  // as after hitting a wall
            scene.step();
        }
        EXPECT_EQ(kart.fruitCount, 9) << hit;
    }
}

TEST(Weapon, TheRouletteFavoursKartsBehind) {
    WeaponScene scene(8);
    // Counts the strong weapons over 200 fixed rolls. The rolls are passed in, so the counts are
    // exact and can be compared for equality, with no random part.
    const auto strong = [&](int number) {
        int count = 0;
        for (int roll = 0; roll < 200; ++roll) {
            const i32 weapon = Weapon_Roulette(scene.kart(number), roll);
            count += weapon == Weapon::Mask || weapon == Weapon::WarpBall || weapon == Weapon::Missile3 || weapon == Weapon::Clock;
        }
        return count;
    };
    EXPECT_EQ(strong(0), 0);
    for (i32 roll = 0; roll < 200; ++roll) EXPECT_NE(Weapon_Roulette(scene.kart(0), roll), Weapon::Missile) << "nobody is ahead of the leader";
    EXPECT_LT(strong(2), strong(4));
    EXPECT_EQ(strong(3), strong(5));
    EXPECT_LT(strong(5), strong(6));
    EXPECT_EQ(strong(6), strong(7)) << "the last two";

    Driver& d = scene.kart(3);
    Roulette_Start(d);
    // The limit of 90 updates keeps a roulette that never stops from hanging the test; the check
    // below then fails, since the kart still holds the roulette.
    for (int i = 0; i < 3 * Second && d.weaponKind == Weapon::Roulette; ++i) Roulette_Update(d);
    EXPECT_LT(d.weaponKind, WeaponKindsRace);
    EXPECT_GE(d.weaponCount, 1);
}

TEST(Weapon, APlayerFarBehindABossGetsAMaskOrATurbo) {
    WeaponScene scene(2);
    GameState& game = Game();
    const i32 lap = Track_LapLength(game.level);
    ASSERT_GT(lap, 0);
    game.gameMode |= GameMode::BossRace;
    game.driversByRank[0] = &scene.kart(1);
    Driver& d = scene.kart(0);
    d.rank = 1;
    // The player has a whole lap left and the boss has less by the lead. With a lap of 24000, the
    // boss has 16000 left in the first case and 21000 in the second, so the gaps are 8000 and
    // 3000.
    d.distanceToFinish = lap;
    for (const auto& [lead, weapon] : {std::pair{lap / 3, Weapon::Mask}, {lap / 8, Weapon::Turbo}}) {
        scene.kart(1).distanceToFinish = lap - lead;
        d.weaponKind = Weapon::None;
        Roulette_Start(d);
        // Stopping right after the start lets a single update hand out the weapon. The hands are
        // emptied before each start, so the mask of the first case can't pass for the result of
        // the second.
        Roulette_Stop(d);
        Roulette_Update(d);
        EXPECT_EQ(d.weaponKind, weapon);
    }
}
}  // namespace
