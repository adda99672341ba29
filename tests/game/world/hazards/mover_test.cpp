// Movers, and their effects on karts.
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/world/hazards/level_crates.h"
#include "game/world/hazards/level_objects.h"
#include "game/world/hazards/mover_colliders.h"
#include "game/world/hazards/mover_effects.h"
#include "game/world/hazards/mover_path.h"
#include "game/world/weapons/weapon_birth.h"
#include "tests/support/fresh_game.h"
#include "tests/support/places.h"
#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// A small level in one block of the game's memory: header, mover tables, path and collision tree,
// which the fixture links by pointers. `size` comes first and counts the bytes after itself.
struct MoverLevel {
    u32 size = sizeof(MoverLevel) - sizeof(u32);
    LevelHeader header{};
    MoverTable table{};
    MoverEntry entries[4]{};
    MoverDescription descriptions[4]{};
    MoverParameters parameters[4]{};
    MoverPath path{};
    MoverPoint points[4]{};
    InstanceDef definitions[4]{};
    LevelMesh mesh{};
    CollNode nodes[2]{};
    InstanceCollider colliders[2]{};
};

class Movers : public testing::Test {
protected:
    // Sets up four movers that rest at the same place, each with its own description and
    // parameters. A period of 960 ticks at 32 ticks a frame lasts 30 frames, so a mover that goes
    // back and forth is at its far end after 15.
    Movers() : level(*new (AllocMem(sizeof(MoverLevel))) MoverLevel) {
        level.header.movers = ConsolePtr<void>(&level.table);
        level.table = {4, level.entries};
        for (int i = 0; i < 4; ++i) {
            level.entries[i] = {&level.descriptions[i], &level.parameters[i]};
            level.descriptions[i].period = 960;
            level.definitions[i].moverIndex = i16(i);
            level.definitions[i].position = {100, 50, 200};
            std::memcpy(level.definitions[i].tag, "CMov", 4);
        }
        // The path goes 1000 units along x and then 1000 along z. The number after each position
        // is the distance from the start in units of 100: 0, 10, 20. The fourth point is not part
        // of the path.
        level.path = {.count = 3, .endMode = 0, .unit = 100, .loopPoint = 0, .lapStep = 0, .spin = 0, .radius = 0, .spare14 = 0, .points = level.points};
        level.points[0] = {{0, 0, 0}, 0, 0, 0, 0};
        level.points[1] = {{1000, 0, 0}, 10, 0, 0, 0};
        level.points[2] = {{1000, 0, 1000}, 20, 0, 0, 0};
        Game().level = &level.header;
        Game().frameTicks = 32;
    }
    // The variables would outlive a test, even one that an ASSERT ended early, so they are removed
    // here.
    ~Movers() override {
        Game().level = nullptr;
        for (const char* name : {"VEK_DEV_MOVERS_REST", "VEK_DEV_MOVERS_HELD", "VEK_DEV_MOVERS_OPEN", "VEK_DEV_MOVER_LOG", "VEK_DEV_MOVER_LOG_EVERY"})
            unsetenv(name);
    }
    // The definition and the rest position must be in place before `Mover_Birth`, which gets
    // nothing but the instance. `Movers_ResetLevel` has to come before.
    Instance* birth(int index, ModelRecord* model = nullptr) {
        Instance* const instance = Birth3D(model, "mover", nullptr);
        instance->definition = &level.definitions[index];
        const SVec3& p = level.definitions[index].position;
        instance->matrix.t = {p.x, p.y, p.z};
        Mover_Birth(instance);
        return instance;
    }
    // The mover goes back and forth by `way`, but the level's tree has its collider only near the rest position.
    Instance* birthSolid(i16 radius, u8 kind, const SVec3& way) {
        const SVec3 rest = level.definitions[0].position;
        level.descriptions[0].kind = MoverKind::BackAndForth;
        level.descriptions[0].axisA = way;
        InstanceCollider& collider = level.colliders[0];
        collider.flags = 0x80;
        collider.kind = kind;
        collider.owner = &level.definitions[0];
        collider.centre = rest, collider.radius = radius;
        collider.boxMin = {i16(rest.x - radius), i16(rest.y - radius), i16(rest.z - radius)};
        collider.boxMax = {i16(rest.x + radius), i16(rest.y + radius), i16(rest.z + radius)};
        // Both nodes span only 500 units to each side of the origin, so a mover that goes to z
        // 1200 leaves the tree altogether. The second node holds the collider.
        level.nodes[0].boxMin = level.nodes[1].boxMin = {-500, -500, -500};
        level.nodes[0].boxMax = level.nodes[1].boxMax = {500, 500, 500};
        level.nodes[0].inner.child[0] = 0x4001, level.nodes[0].inner.child[1] = 0xFFFF;
        level.nodes[1].flags = 1;
        level.nodes[1].leaf.colliders = level.colliders;
        level.mesh.nodes = level.nodes, level.mesh.nodeCount = 2;
        level.header.mesh = &level.mesh;

        Movers_ResetLevel(level.definitions, 4);
        Instance* const mover = birth(0);
        mover->flags |= InstanceFlag::VisibleMask;
        Matrix_AxisRotation(mover->matrix, 1, 0);
        // `MoverColliders_Gather` comes last, when the definition already points to the live mover
        // and the mover has its place, visibility and matrix.
        level.definitions[0].live = mover;
        MoverColliders_Gather();
        return mover;
    }
    // Runs only the threads of the level objects: the karts do not drive, so whatever moves them
    // here is a mover.
    void run(int frames) {
        for (int i = 0; i < frames; ++i) Thread_RunTree(Game().threadBuckets[Bucket::LevelObject].first);
    }
    // Takes the place in whole units; the driver's position has 8 more bits for fractions. The
    // kart goes into slot 0 and replaces the one before.
    Driver& addKart(const LVec3& place) {
        Driver& driver = *static_cast<Driver*>(AllocMem(sizeof(Driver)));
        driver.position = {place.x * 256, place.y * 256, place.z * 256};
        driver.kartInstance = Birth3D(nullptr, "kart", nullptr);
        Game().drivers[0] = &driver;
        return driver;
    }

    FreshLevel game;
    MoverLevel& level;
};
}  // namespace

TEST_F(Movers, GoBackAndForthWithTheirSiblings) {
    level.descriptions[0].kind = MoverKind::BackAndForth;
    level.descriptions[0].axisA = {0, 400, 0};
    // The second definition shares mover 0 and is marked static: it gets no thread of its own and
    // is moved along by the first.
    level.definitions[1].moverIndex = 0;
    level.definitions[1].flags = MoverDefStatic;
    Movers_ResetLevel(level.definitions, 4);
    Instance *const mover = birth(0), *const sibling = birth(1);
    Mover_Birth(sibling);
    EXPECT_EQ(Mover_Tables()->records[0].first.get(), Mover_Tables()->records[0].last.get()) << "registered once";
    EXPECT_FALSE(sibling->thread);
    // After half a period the height is 50 + 400, after the whole period 50 again.
    run(15);
    EXPECT_EQ(mover->matrix.t.y, 450);
    EXPECT_EQ(sibling->matrix.t.y, 450);
    run(15);
    EXPECT_EQ(mover->matrix.t.y, 50);
    setenv("VEK_DEV_MOVERS_REST", "", 1);
    run(5);
    EXPECT_EQ(mover->matrix.t.y, 50);
}

TEST_F(Movers, AreSolidWhereTheyAre) {
    constexpr i16 Radius = 40, Way = 1000;
    const SVec3 rest = level.definitions[0].position;
    Instance* const mover = birthSolid(Radius, 0, {0, 0, Way});
    const auto isSolidAt = [&](int z) {
        CollQuery query{};
        query.mesh = &level.mesh;
        query.radius = 10;
        // Sweeps a sphere across the way of the mover, from x 200 to x 0 at the given z.
        Coll_StartSweptQuery({i16(rest.x + 100), rest.y, i16(z)}, {i16(rest.x - 100), rest.y, i16(z)}, query);
        return query.instanceHits > 0;
    };
    EXPECT_TRUE(isSolidAt(rest.z));
    run(15);
    EXPECT_FALSE(isSolidAt(rest.z));
    EXPECT_TRUE(isSolidAt(rest.z + Way)) << "outside of all ground, too";
    mover->flags |= InstanceFlag::Hidden;
    // No frame runs after the flag is set, so the collider is brought up to date by hand.
    MoverColliders_Follow(0);
    EXPECT_FALSE(isSolidAt(rest.z + Way));
}

TEST_F(Movers, PushKartsInTheirWay) {
    Instance* const mover = birthSolid(40, 0, {0, 0, 600});
    const Driver& kart = addKart({100, 50, 400});
    // After 3 frames of 40 units each, the mover is at 320 and reaches to 360, which does not yet
    // touch the kart at 400. At the far end it is at 800, and the kart is 65 ahead: 40 for the
    // mover's radius and 25 for the kart.
    run(3);
    EXPECT_EQ(kart.position.z, 400 * 256);
    run(12);
    EXPECT_EQ(mover->matrix.t.z, 800);
    EXPECT_NEAR(kart.position.z, 865 * 256, 512) << "before it";
    EXPECT_EQ(kart.position.x, 100 * 256);
}

TEST_F(Movers, PushComputerKartsBesideTheirLane) {
    birthSolid(40, 0, {0, 0, 600});
    Driver& kart = addKart({100, 50, 400});
    kart.kartFlags = KartFlag::ComputerDriven;
    run(5);
    EXPECT_GT(kart.pushOffset.z, 0);
    EXPECT_TRUE(kart.robotFlags & RobotFlag::Pushed) << "or he would stay there";
}

TEST_F(Movers, CarryKartsThatStandOnThem) {
    constexpr u8 Platform = 7;
    const SVec3 rest = level.definitions[0].position;
    Instance* const mover = birthSolid(40, Platform, {0, 0, 600});
    run(1);
    const CollQuery& below = Coll_SearchColumn({rest.x, rest.y + 100, mover->matrix.t.z}, {.above = 0, .below = 200});
    ASSERT_TRUE(below.quadHits);
    EXPECT_EQ(below.hitPoint.y, rest.y + 40);
    EXPECT_NEAR(below.hitNormal.y, 4096, 2);
    Driver& kart = addKart({rest.x, rest.y + 40, mover->matrix.t.z});
    // The quad below the kart ties it to the platform. That is not enough to be carried: the kart
    // must also be on the ground.
    kart.currentQuad = below.hitQuad;
    run(1);
    EXPECT_EQ(kart.carryVelocity.z, 0) << "in the air";
    kart.kartFlags = KartFlag::OnGround;
    run(1);
    EXPECT_EQ(kart.carryVelocity.z, 40 * 256);
    EXPECT_EQ(MoverColliders_PlatformOf(kart.currentQuad)->owner.get(), &level.definitions[0]);
}

TEST_F(Movers, PlatformsPushKartsThatAreNotOnTop) {
    constexpr u8 Platform = 7;
    // The platform's centre is at height 50, so its top is at 90. A kart beside it is kept 65 from
    // the centre: 40 for the platform and 25 for the kart.
    constexpr i32 Radius = 40, Top = 50 + Radius, Reach = Radius + 25, Turn = 800;  // Turn: z where the platform turns back
    birthSolid(Radius, Platform, {0, 0, 600});
    struct Case {
        const char* name;
        LVec3 place;
        i32 x, z;  // place after the platform has gone there and back
    };
    // At x 160 the kart is 60 from the middle, 5 too near, and goes to 165. At 170 it is 70 away
    // and stays. Height 87 is 3 below the top and still counts as on the deck.
    const Case cases[] = {
        {"in the way", {100, 50, 400}, 100, Turn + Reach}, {"at a corner", {150, 50, Turn + Reach - 10}, 150, Turn + Reach},
        {"at the side", {160, 50, 400}, 100 + Reach, 400}, {"beside the way", {170, 50, 400}, 170, 400},
        {"on the deck", {100, Top - 3, 400}, 100, 400},    {"below", {100, -60, 400}, 100, 400},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Driver& kart = addKart(c.place);
        kart.sphereOffset.y = 25;
        // A whole period, so that the platform is back at its start for the next case.
        run(30);
        EXPECT_NEAR(kart.position.x, c.x * 256, 512);
        EXPECT_NEAR(kart.position.z, c.z * 256, 512);
    }
}

TEST_F(Movers, TurnIntoTheirWay) {
    level.descriptions[0].kind = MoverKind::PointPath;
    level.descriptions[0].flags = MoverFlag::FacesWay;
    level.parameters[0].path = &level.path;
    level.parameters[0].speed = 1000 * 4096;
    Movers_ResetLevel(level.definitions, 4);
    const auto& facing = birth(0)->matrix.m;
    run(25);
    // The third column of the matrix is the way the mover faces. It goes from x over a mixture of
    // both to z; 4050 of 4096 is within 9 degrees of z.
    EXPECT_EQ(facing[0][2], 4096) << "along x";
    run(8);
    EXPECT_GT(facing[0][2], 0);
    EXPECT_GT(facing[2][2], 0) << "turns into z";
    run(20);
    EXPECT_GT(facing[2][2], 4050);
}

TEST_F(Movers, TimedPathWaitsForTheLap) {
    level.descriptions[0].kind = MoverKind::TimedPath;
    level.parameters[0].path = &level.path;
    // The second point asks for lap 2. The test adds no kart, so the mover waits there until the
    // variable opens the gate.
    level.points[1].lap = 2;
    Movers_ResetLevel(level.definitions, 4);
    Instance* const mover = birth(0);
    run(15);
    EXPECT_NEAR(mover->matrix.t.x, 495, 30);
    run(60);
    EXPECT_EQ(mover->matrix.t.x, 1000);
    EXPECT_EQ(mover->matrix.t.z, 0) << "waits at the gate";
    setenv("VEK_DEV_MOVERS_OPEN", "", 1);
    run(15);
    EXPECT_GT(mover->matrix.t.z, 400);
}

TEST_F(Movers, PointPathEndsAlsoWithoutLength) {
    Instance& instance = *Birth3D(nullptr, "mover", nullptr);
    Mover state{};
    state.speed[0] = state.speed[1] = 1000;
    Mover_FollowPointPath(instance, state, level.path, level.descriptions[0], instance.matrix, 1500);
    EXPECT_EQ(instance.matrix.t.x, 1000);
    EXPECT_EQ(instance.matrix.t.z, 500);
    level.path.endMode = 1;
    // The state keeps the distance between calls: 1500 + 1000 is 500 beyond the end of the path at
    // 2000, and this mode turns the rest back, from z 1000 to 500.
    Mover_FollowPointPath(instance, state, level.path, level.descriptions[0], instance.matrix, 1000);
    EXPECT_EQ(instance.matrix.t.z, 500) << "on the way back";
    // Now all points coincide, so the path has no length and no part of it uses up any of the
    // distance. In each end mode the call must still return.
    for (MoverPoint& p : level.points) p.position = {7, 7, 7};
    for (u16 mode : {0, 1, 2}) {
        level.path.endMode = mode;
        Mover_FollowPointPath(instance, state, level.path, level.descriptions[0], instance.matrix, 100000);
        EXPECT_EQ(instance.matrix.t.x, 7);
    }
}

TEST_F(Movers, KnockedLooseItFallsOutOfTheWorld) {
    level.descriptions[0].flags = MoverFlag::Scripted;
    level.parameters[0].radius = 100;
    level.definitions[0].kind = MoverEffectKind::Launch;
    Movers_ResetLevel(level.definitions, 4);
    Instance* const mover = birth(0);
    addKart({100, 50, 120}).headingYaw = 4000;  // nearly towards the mover
    const ScratchFolder folder;
    const std::string log = folder / "log";
    setenv("VEK_DEV_MOVER_LOG", log.c_str(), 1);
    setenv("VEK_DEV_MOVER_LOG_EVERY", "0", 1);
    run(2);
    Game().drivers[0] = nullptr;
    EXPECT_GT(mover->matrix.t.z, 200) << "away from the kart";
    run(200);
    EXPECT_TRUE(mover->flags & InstanceFlag::Hidden);
    std::ifstream file(log);
    std::string line;
    ASSERT_TRUE(std::getline(file, line));
    EXPECT_TRUE(line.starts_with("struck 0 0 0 100 50 200")) << line << ": where the mover stood, not the kart";
}

TEST_F(Movers, PushesAndCarriesKarts) {
    Driver& kart = addKart({1000, 0, 0});
    const i32 axes[9] = {4096, 0, 0, 0, 4096, 0, 0, 0, 4096}, inside[3] = {80, 5, -20}, extent[3] = {100, 10, 100};
    // The kart is 80 of 100 out along x, 20 of 100 along z and 5 of 10 upwards. Up would be the
    // shortest way, by 5, but is ruled out, so the kart moves the missing 20 along x.
    Mover_PushKartOut(kart, axes, inside, extent);
    EXPECT_EQ(kart.position.x, 1020 * 256) << "over the nearest side, but not upwards";
    EXPECT_EQ(kart.position.z, 0);

    const Instance& platform = *Birth3D(nullptr, "platform", nullptr);
    // 1024 is a quarter turn of 4096. It would take the kart from (1020, 0) to (0, -1020), so both
    // distances are -1020.
    Mover_CarryKarts(platform, 1000, 50, 1024);
    EXPECT_NEAR(kart.pushDistance.x, -1020 * 256, 300);
    EXPECT_NEAR(kart.pushDistance.z, -1020 * 256, 300);
    Movers_ResetLevel(level.definitions, 4);
    EXPECT_TRUE(Mover_StartPush(1, 5, kart, 1));
    EXPECT_FALSE(Mover_StartPush(1, 6, kart, 1)) << "busy";
    EXPECT_EQ(Mover_Tables()->effects[1].value, 5);
    EXPECT_FALSE(Mover_StartPush(2, 5, kart, 0));
    EXPECT_EQ(Mover_Tables()->records[2].hold, 30);
}

TEST_F(Movers, RideTheKartOfTheirSlot) {
    level.descriptions[0].kind = MoverKind::RidesKart;
    Movers_ResetLevel(level.definitions, 4);
    Instance* const mover = birth(0);
    Driver& kart = addKart({700, 20, -300});
    Game().playerCount = 0;
    run(1);
    EXPECT_EQ(mover->matrix.t.x, 100) << "nobody drives";
    Game().playerCount = 1;
    run(1);
    EXPECT_EQ(mover->matrix.t.x, 700);
    kart.position.z = 900 * 256;
    setenv("VEK_DEV_MOVERS_HELD", "", 1);
    run(1);
    EXPECT_EQ(mover->matrix.t.z, 200) << "at rest";
    unsetenv("VEK_DEV_MOVERS_HELD");
    run(1);
    EXPECT_EQ(mover->matrix.t.z, 900);
}

TEST_F(Movers, ACrateThatMovesBreaksLikeAnyOther) {
    level.descriptions[0].kind = MoverKind::BackAndForth;
    level.descriptions[0].axisA = {0, 400, 0};
    Movers_ResetLevel(level.definitions, 4);
    auto* const model = new (AllocMem(sizeof(ModelRecord))) ModelRecord{};
    model->id = Model::FruitCrate;
    Instance* const crate = birth(0, model);
    Instance_SetScale(*crate, 4096);
    CollQuery query{};
    // No kart thread is passed: the crate must break without one.
    ModelType_For(model->id).touch(crate, nullptr, &query);
    EXPECT_EQ(crate->scale[0], 0);
    run(15);
    EXPECT_EQ(crate->matrix.t.y, 450);
    run(50);
    EXPECT_EQ(crate->scale[0], 4096);
}

TEST_F(Movers, BrokenCrateOnAMoverGrowsBackInItsOwnTime) {
    level.descriptions[0].kind = MoverKind::BackAndForth;
    level.descriptions[0].axisA = {0, 400, 0};
    level.definitions[1].moverIndex = 0;
    level.definitions[1].flags = MoverDefStatic;
    Movers_ResetLevel(level.definitions, 4);
    Instance_SetScale(*birth(0), 4096);
    Instance* const crate = birth(1);
    run(1);
    EXPECT_EQ(crate->scale[0], 4096);
    // A static sibling has no thread, so the break gives the crate one. The crate must grow back
    // there while the first mover still moves it.
    Thread* const thread = LevelObject_Birth(crate, "pickup", sizeof(BreakableObject), callback<Crate_GrowBack>);  // as if a kart had touched the crate
    Thread_Object<BreakableObject>(thread)->broken = 30;
    Instance_SetScale(*crate, 0);
    run(14);
    EXPECT_EQ(crate->matrix.t.y, 450) << "goes along";
    EXPECT_EQ(crate->scale[0], 0);
    run(50);
    EXPECT_EQ(crate->scale[0], 4096) << "until it has grown back";
}
