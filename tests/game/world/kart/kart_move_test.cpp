// A kart and its camera in levels of the test disc.
#include "core/ids/archive.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/engine/controller.h"
#include "game/engine/fixed_math.h"
#include "game/engine/scratchpad.h"
#include "game/engine/view/player_views.h"
#include "game/world/camera/camera_follow.h"
#include "game/world/camera/camera_zones.h"
#include "game/world/collision/coll.h"
#include "game/world/collision/wall_response.h"
#include "game/world/kart/kart_body.h"
#include "game/world/kart/kart_move.h"
#include "game/world/race/start_points.h"
#include "psx/gte/precise_camera.h"
#include "psx/gte/precision_cache.h"
#include "tests/support/fresh_game.h"
#include "tests/support/test_level.h"
#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <utility>

using namespace ids;

namespace {
// Moves a kart over a level with collision but without engine, steering and gravity, and lets the
// camera follow it. The fixture loads a level and links a driver, its instance and the global game
// state, and the tests then play the missing parts by writing velocity and flags. In each frame
// the velocity is set first, then `Kart_MoveAndCollide` moves the kart, and after that body or
// camera are updated from the new position. Level and driver are reached through `Game()`, so a
// test that changes the level has to change it there too.
class KartOnCourse : public testing::Test {
protected:
    KartOnCourse() {
        Game().level = level;
        // 32 ticks are a frame at 30 frames a second.
        Game().frameTicks = 32;
        kart = Birth3D(nullptr, "kart", nullptr);
        driver.kartInstance = kart;
        driver.sphereOffset = {0, 25, 0};
        // 4096 stands for 1.0, so this points straight up.
        driver.upVector = {0, 4096, 0};
        Game().drivers[0] = &driver;
    }
    // Resets the globals that would otherwise reach into the next test: the pointer to this level,
    // and the mode that the camera test switches on.
    ~KartOnCourse() override {
        Game().level = nullptr;
        PgeoMode = 0;
    }
    // Starts 40 units over the checkpoint, so that the kart comes down on the ground and does not
    // begin inside it. Positions have 8 fraction bits, hence the 256.
    void placeAt(const Checkpoint& point) { driver.position = {point.position.x * 256, (point.position.y + 40) * 256, point.position.z * 256}; }
    void fallAndTurnTo(const Checkpoint& point, i32 speed) {  // stands in for engine, steering and gravity
        const i32 x = point.position.x - (driver.position.x >> 8), z = point.position.z - (driver.position.z >> 8);
        // x comes first, because heading 0 points along +z and a quarter turn, 1024, along +x.
        driver.headingYaw = i16(Math_Atan2(x, z));
        // The fall goes on from the velocity that the last move left, 900 faster each frame and at
        // most 20000: from rest the limit is reached in the 23rd frame. The horizontal part is set
        // anew.
        driver.velocity = {Math_Sin(driver.headingYaw) * speed / 4096, std::max(driver.velocity.y - 900, -20000), Math_Cos(driver.headingYaw) * speed / 4096};
        driver.speed = i16(speed);
    }
    // Rebuilds the matrix of a view from its angles, in fixed point as the GTE would get it, and
    // asks whether a precise camera position is known for it. The angles and the position must be
    // those of the view, as the precise pose is looked up by them.
    static bool seesPrecisely(const CameraView& view) {
        const i16 angles[3] = {view.angles.x, view.angles.y, view.angles.z}, position[3] = {view.position.x, view.position.y, view.position.z};
        const Mat3d turn = Mat3d_Transpose(Mat3d_FromEulerAngles(Vec3d_From(angles)));
        GteTransform matrix{};
        for (int row = 0; row < 3; ++row) {
            const Vec3d& r = turn.row[row];
            const double values[3] = {r.x, r.y, r.z};
            for (int i = 0; i < 3; ++i) matrix.matrix.m[row][i] = i16(values[i] * 4096);
        }
        // A new stamp sets this matrix apart from the one of the call before.
        ++PrecisionCache_MatrixStamp;
        PreciseCamera_BuildMatrix(0, angles, position, matrix);
        Vec3d exact;
        return PreciseCamera_Position(0, nullptr, true, exact);
    }
    i32 heightOverGround() const {
        // The search begins 20 units above the kart, so that ground is also found when the kart
        // has sunk in a little. It writes the height of the ground into `point`: a kart at 100
        // over ground at 104 gives -4. 99999 stands for no ground.
        SVec3 point{i16(driver.position.x >> 8), i16((driver.position.y >> 8) + 20), i16(driver.position.z >> 8)};
        return Coll_FindGroundBelow(point) ? (driver.position.y >> 8) - point.y : 99999;
    }

    // Members are set up in this order, so the fresh game state has to come before the level and
    // the driver, which are loaded and allocated in it.
    FreshLevel game;
    LevelHeader* level = TestLevel_Load(Archive::level(2) + 1);
    Driver& driver = *static_cast<Driver*>(AllocMem(sizeof(Driver)));
    Instance* kart;
    Thread thread{};
};
}  // namespace

TEST_F(KartOnCourse, DrivesLapsWithoutFallingThroughTheGround) {
    const Checkpoint* const points = level->checkpoints;
    u32 next = points[0].next, passed = 0;
    placeAt(points[0]);
    i32 lowest = 99999, onFloor = 0;
    // With the variable set the test runs much longer, to find faults that come up rarely.
    const int frames = std::getenv("VEK_TEST_SOAK") ? 10000 : 1500;
    for (int frame = 0; frame < frames; ++frame) {
        fallAndTurnTo(points[next], 12800);
        // Cleared in each frame, so that the floor bit counts this move and not an earlier one.
        driver.collisionFlags = 0;
        Kart_MoveAndCollide(nullptr, &driver);
        lowest = std::min(lowest, heightOverGround());
        onFloor += (driver.collisionFlags & 8) != 0;
        const i32 x = points[next].position.x - (driver.position.x >> 8), z = points[next].position.z - (driver.position.z >> 8);
        // Within 300 units of a checkpoint the kart turns to the next one in the chain. It need
        // not hit the point itself.
        if (x * x + z * z < 300 * 300) next = points[next].next, ++passed;
    }
    std::printf("%d frames, %d on the floor, %u points passed, lowest %d over the ground\n", frames, onFloor, passed, lowest);
    EXPECT_GT(lowest, -20);
    // The start value is still there if no ground was found in any frame, and the check above
    // would not notice that.
    EXPECT_LT(lowest, 99999);
    EXPECT_GT(onFloor, frames / 2);
    // For 1500 frames this asks for more than 37 checkpoints, which a kart stuck at a wall would
    // not reach.
    EXPECT_GT(passed, u32(frames / 40));
    ASSERT_TRUE(driver.quadUnder);
    EXPECT_TRUE(driver.terrain);
}

TEST_F(KartOnCourse, NeverLeavesAnArena) {  // drives fast in random directions, at 30, 60 and 15 frames a second
    level = TestLevel_Load(Archive::level(18) + 1);
    Game().level = level;
    // The box of the root node encloses the whole level, so leaving it means that the kart went
    // through a wall or the floor.
    const CollNode& all = level->mesh->nodes.get()[0];
    u32 walls = 0, random = 1;
    for (const i32 ticks : {32, 16, 64}) {
        Game().frameTicks = ticks;
        placeAt(level->checkpoints.get()[0]);
        for (int frame = 0; frame < 1500; ++frame) {
            // A new direction each 50 frames. The numbers start from a fixed seed, so a failure
            // can be repeated, and they run on from one frame rate to the next, which gives each
            // rate other directions.
            if (frame % 50 == 0) driver.headingYaw = i16((random = random * 1103515245 + 12345) >> 16 & 4095);
            driver.velocity = {Math_Sin(driver.headingYaw) * 6, std::max(driver.velocity.y - 900, -20000), Math_Cos(driver.headingYaw) * 6};
            driver.collisionFlags = driver.kartFlags = 0;
            Kart_MoveAndCollide(nullptr, &driver);
            walls += (driver.kartFlags & KartFlag::OnWall) != 0;
            const i32 x = driver.position.x >> 8, y = driver.position.y >> 8, z = driver.position.z >> 8;
            // Sideways the kart must stay strictly inside. Below the lowest point 5 units are
            // allowed, and there is no limit upwards.
            ASSERT_TRUE(x > all.boxMin.x && x < all.boxMax.x && z > all.boxMin.z && z < all.boxMax.z && y > all.boxMin.y - 5)
                << "frame " << frame << " of " << ticks << " ticks: " << x << ", " << y << ", " << z;
        }
    }
    // Out of 4500 frames, enough to show that the kart really ran into walls and did not just
    // circle in the open.
    EXPECT_GT(walls, 500u);
}

TEST_F(KartOnCourse, NoticesTurboPadsAndDrivesOver) {
    for (u32 i = 0; i < level->mesh->blockCount; ++i) {
        const LevelBlock& block = level->mesh->blocks.get()[i];
        // Takes the first block with this flag and returns after it, so the failure at the end is
        // reached when the course has none.
        if (!(block.quadFlags & QuadFlag::Trigger)) continue;
        const SVec3 middle = level->mesh->vertices.get()[block.vertex[6]].position;
        driver.position = {middle.x * 256, (middle.y + 10) * 256, middle.z * 256};
        // Down onto the pad and along +x at once, so that a single move has to report the pad and
        // still carry the kart on.
        driver.velocity = {2560, -5120, 0};
        Kart_MoveAndCollide(nullptr, &driver);
        EXPECT_TRUE(driver.collisionResult & (TerrainFlag::Turbo | TerrainFlag::SuperTurbo)) << "flags " << block.quadFlags;
        EXPECT_GT(driver.position.x, middle.x * 256);
        return;
    }
    FAIL() << "the course has no turbo pad";
}

TEST_F(KartOnCourse, StandsWithoutMotionAndIsCarriedForOneFrame) {
    placeAt(level->checkpoints.get()[0]);
    const LVec3 start = driver.position;
    Kart_MoveAndCollide(nullptr, &driver);
    EXPECT_EQ(driver.position.y, start.y);
    Kart_SetCarryVelocity(driver, {0, 2560, 0});
    Kart_AddPushDistance(driver, 0, 1280, 0);
    Kart_MoveAndCollide(nullptr, &driver);
    // Carry and push add up: 2560 + 1280 = 3840, which is 15 units in one full frame. The move
    // after this one adds nothing, so both must have been used up by then.
    EXPECT_EQ(driver.position.y, start.y + 3840);
    Kart_MoveAndCollide(nullptr, &driver);
    EXPECT_EQ(driver.position.y, start.y + 3840);
}

TEST_F(KartOnCourse, IsShownOnTheRisingGroundThatCarriesTheKart) {
    placeAt(level->checkpoints.get()[0]);
    driver.kartFlags = KartFlag::OnGround;
    // The ground rises by 1024 / 256 = 4 units a frame, 120 in all. The shown body must be at the
    // height of the kart in the end and not lag a frame behind.
    for (int frame = 0; frame < 30; ++frame) {
        driver.previousPosition = driver.position;
        Kart_SetCarryVelocity(driver, {0, 1024, 0});
        Kart_MoveAndCollide(nullptr, &driver);
        Kart_UpdateBodyPose(&thread, &driver);
    }
    EXPECT_EQ(kart->matrix.t.y, driver.position.y >> 8);
}

TEST_F(KartOnCourse, WallsTakeTheSpeedThatGoesIntoThem) {
    // The contact lives in the scratchpad that the collision code shares, so it is cleared before
    // the test fills in its own normal. That one points along -x, so a positive x velocity goes
    // into the wall.
    CollQuery& contact = Scratch().collision.query;
    contact = {};
    contact.hitNormal = {-4096, 0, 0};
    const ImpactResponse slide{ImpactFlag::Respond, 1000, 0, 0}, bump{ImpactFlag::Respond | ImpactFlag::Bump, 1000, 0, 0},
        frontal{ImpactFlag::Respond | ImpactFlag::Bump, 1000, 512, 0};
    // The cases refer to the responses above by reference, so those have to be named variables
    // that outlive the table. `result` is 0 for no contact, 1 for a slide along the wall and 2 for
    // a bump. With the bump flag 4000 still slides and 8000 bumps, and a hit that runs mostly
    // along the wall stays a slide under `frontal`.
    struct {
        const ImpactResponse& response;
        LVec3 velocity;
        int result;
        i32 left;
    } const cases[] = {{slide, {8000, 0, 3000}, 1, 0}, {slide, {-8000, 0, 3000}, 0, -8000}, {bump, {4000, 0, 3000}, 1, 0},
                       {bump, {8000, 0, 3000}, 2, 0},  {frontal, {8000, 0, 3000}, 2, 0},    {frontal, {6000, 0, 12000}, 1, 0}};
    for (const auto& c : cases) {
        LVec3 velocity = c.velocity;
        EXPECT_EQ(Kart_RespondToContact(driver, nullptr, contact, c.response, velocity), c.result) << c.velocity.x << ", " << c.velocity.z;
        EXPECT_NEAR(velocity.x, c.left, 8);
        // The part along the wall is kept exactly, as this response takes nothing from it.
        EXPECT_EQ(velocity.z, c.velocity.z);
    }
}

TEST_F(KartOnCourse, AppearsOnGridOnTrackAndOnABlock) {
    level->flags &= ~LevelFlag::NearLod;
    Game().race.gridSlots[0] = 3;
    Driver_PlaceAtSpawn(driver, nullptr);
    EXPECT_EQ(driver.position.x, level->start[3].position.x * 256);
    // Start angles are a quarter turn off from the kart's rotation. The mask wraps the sum: 3500 +
    // 1024 = 4524 becomes 428.
    EXPECT_EQ(driver.rotation.y, (level->start[3].angles.y + 1024) & 4095);

    LevelBlock* block = level->mesh->blocks;
    while (block->checkpoint != 5) ++block;
    Driver_PlaceAtSpawn(driver, block);
    const Checkpoint& point = level->checkpoints.get()[5];
    EXPECT_EQ(driver.position.x, point.position.x * 256);
    EXPECT_EQ(driver.position.y, (point.position.y + 128) * 256);

    // 255 means that the block has no checkpoint, so the kart is put in the middle between the
    // block's corners 0 and 3. Half the sum times 256 is the sum times 128.
    block->checkpoint = 255;
    Driver_PlaceAtSpawn(driver, block);
    const LevelVertex* const v = level->mesh->vertices;
    EXPECT_EQ(driver.position.x, (v[block->vertex[0]].position.x + v[block->vertex[3]].position.x) * 128);
    EXPECT_TRUE(Game().cameras[0].flags & CameraFlag::Publish);
}

TEST_F(KartOnCourse, CameraStaysBehindAndOverTheGround) {
    // Switches on the precise geometry, without which there would be no precise pose to look for.
    // The fixture resets it.
    PgeoMode = 2;
    RaceCamera& camera = Game().cameras[0];
    CameraView& view = Game().viewRecords[0];
    Thread* const thread = Camera_BirthThread(camera, 0, &driver, &view);
    const Checkpoint* const points = level->checkpoints;
    u32 next = points[0].next;
    placeAt(points[0]);
    int precise = 0, overGround = 0;
    for (int frame = 0; frame < 300; ++frame) {
        fallAndTurnTo(points[next], 12800);
        Kart_MoveAndCollide(nullptr, &driver);
        Camera_Update(thread);
        const i32 x = (driver.position.x >> 8) - points[next].position.x, z = (driver.position.z >> 8) - points[next].position.z;
        if (x * x + z * z < 300 * 300) next = points[next].next;
        // Ten frames for the camera to settle behind the kart before its distance is judged.
        if (frame < 10) continue;

        const double dx = view.position.x - driver.position.x / 256., dz = view.position.z - driver.position.z / 256.;
        // Measures along the heading how far the camera is from the kart, with the sign turned so
        // that behind is positive. At heading 0 a camera at z - 200 gives 200.
        const double behind = -(dx * Math_Sin(driver.headingYaw) + dz * Math_Cos(driver.headingYaw)) / 4096;
        ASSERT_GT(behind, 100) << frame;
        ASSERT_LT(behind, 330) << frame;
        // A copy, because the search writes the ground's height into it.
        SVec3 ground = view.position;
        if (Coll_FindGroundBelow(ground)) {
            ++overGround;
            ASSERT_GE(view.position.y - ground.y, 55) << frame;
        }
        precise += seesPrecisely(view);
    }
    // The height is checked only where ground was found, so this makes sure that it was found in
    // most of the 290 frames.
    EXPECT_GT(overGround, 200);
    EXPECT_GT(precise, 280) << "the precise pose is handed on";

    Pad_Controllers().pads[0].held = PadBit::R2;
    Camera_Update(thread);
    const double dx = view.position.x - driver.position.x / 256., dz = view.position.z - driver.position.z / 256.;
    EXPECT_GT(dx * Math_Sin(driver.headingYaw) + dz * Math_Cos(driver.headingYaw), 0) << "looks back from in front of the kart";
    Pad_Controllers().pads[0].pressed = PadBit::L2Copy;
    Camera_Update(thread);
    // Reads the setting and resets it in one go, so that the far camera does not stay on for later
    // tests.
    EXPECT_TRUE(std::exchange(g_settings.cameraFar, false)) << "and keeps the player's choice";
}

TEST_F(KartOnCourse, CameraZonesTakeTheView) {
    i16* const zones = reinterpret_cast<i16*>(level->lanes.get()[0].get());  // the test's zones overwrite a lane, which no camera reads
    // After the count each entry has its zone, its mode and as many values as that mode takes: six
    // for `Pose`, ten for `Rail`, none for `Driver`. With a wrong number of values the entries
    // after it would be read from the wrong place. Zone 8 has its mode negated and must still give
    // the overhead view.
    const i16 list[] = {
        5,                                          // number of zones
        5, CameraMode::Pose,  1, 2, 3, 4,    5, 6,  // zone 5: a fixed camera
        6, CameraMode::Rail,  0, 0, 0, 1000, 0, 0, 0, 0, 0, 0, 7, CameraMode::Behind, 0, 100, -300, 0, 50, 0, 8, -CameraMode::Overhead, 700, 0, 0,
        9, CameraMode::Driver};
    std::copy(std::begin(list), std::end(list), zones);
    level->cameraZones = ConsolePtr<void>(zones);
    RaceCamera& camera = Game().cameras[0];
    CameraView& view = Game().viewRecords[0];
    Thread* const thread = Camera_BirthThread(camera, 0, &driver, &view);
    camera.flags |= CameraFlag::PathFlight;

    driver.zoneByte = 5;
    Camera_Update(thread);
    // The values of zone 5 are a position (1, 2, 3) followed by the angles (4, 5, 6).
    EXPECT_EQ(view.position.z, 3);
    EXPECT_EQ(view.angles.x, 4);
    EXPECT_EQ(Game().cameraPosition[0].z, 3);

    driver.zoneByte = 6;
    driver.position = {500 * 256, 0, 400 * 256};
    // The camera glides along the rail, which runs from x 0 to x 1000, and needs some frames to
    // get level with the kart at 500.
    for (int i = 0; i < 120; ++i) Camera_Update(thread);
    EXPECT_NEAR(view.position.x, 500, 40);
    EXPECT_EQ(view.position.z, 0);
    EXPECT_NEAR(view.angles.y & 4095, 2048, 200) << "looks at the kart, which is on the +z side";

    driver.zoneByte = 7;
    // This mode goes by the shown instance and not by the driver's position. With heading 0 the
    // offset from the list is not turned, so y is 0 + 100 and z is 400 - 300 = 100.
    kart->matrix.t = {500, 0, 400};
    driver.headingYaw = 0;
    Camera_Update(thread);
    EXPECT_EQ(view.position.y, 100);
    EXPECT_EQ(view.position.z, 100);
    EXPECT_NEAR(view.angles.y & 4095, 2048, 1);

    const auto seen = [&](i32 x, i32 y, i32 z) {  // right, down and depth of a point, as the camera sees it; x, y, z: from the kart to the point
        Camera_BuildView(view);
        const Matrix& m = view.cameraMatrix;
        const LVec3 at = {driver.position.x / 256 + x, driver.position.y / 256 + y, driver.position.z / 256 + z};
        // Rotation in 4096ths plus the translation of that row. Indexing from `t.x` picks x, y or
        // z by the row number.
        const auto row = [&](int r) { return (m.m[r][0] * at.x + m.m[r][1] * at.y + m.m[r][2] * at.z) / 4096 + (&m.t.x)[r]; };
        return LVec3{row(0), row(1), row(2)};
    };
    driver.zoneByte = 8;
    Camera_Update(thread);
    // The depth of the kart is the 700 from the list, so the camera hangs that far above it.
    EXPECT_NEAR(seen(0, 0, 0).z, 700, 2) << "looks down at the kart";
    // Down is positive in the picture, so a point 500 ahead of the kart has to appear at -500,
    // towards the upper edge.
    EXPECT_NEAR(seen(0, 0, 500).y, -500, 2) << "which drives upwards in the picture";

    driver.zoneByte = 9;
    driver.rotation = {0, driver.headingYaw, 0};
    Camera_Update(thread);
    // The depth equals the distance from the kart, so the camera sits at the driver and looks
    // along the heading.
    EXPECT_NEAR(seen(0, 0, 500).z, 500, 2) << "looks ahead";
    EXPECT_GT(seen(0, 0, 500).y, 50) << "over the ground, which is below";

    // No entry has this number, so the camera has to return to following the kart.
    driver.zoneByte = 200;
    Camera_Update(thread);
    EXPECT_EQ(camera.mode, CameraMode::Chase);
}
