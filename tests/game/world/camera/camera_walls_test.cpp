/*
 * Places a camera behind a kart at chosen angles and checks that CameraWalls_KeepBefore keeps
 * walls out of its view without jerks. BesideWall loads the level and holds the camera; eyeBehind
 * works out the desired eye, keeps it in `wanted` and returns the corrected one. The tests then
 * compare the two, or probe the line from the kart's head to them with meetsWall. One camera
 * serves all calls of a test, so its state carries over from angle to angle.
 */
#include "core/ids/archive.h"
#include "core/ids/geometry.h"
#include "game/world/camera/camera_walls.h"
#include "game/world/collision/coll.h"
#include "tests/support/fresh_game.h"
#include "tests/support/test_level.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace ids;

namespace {
struct BesideWall : FreshLevel {
    BesideWall() {
        Game().level = TestLevel_Load(Archive::level(Level::DustbowlGorge) + 1);
        // The member is a reference to the global camera and is already bound here, so this resets
        // the camera itself.
        camera = {};
    }
    ~BesideWall() { Game().level = nullptr; }

    static bool meetsWall(const SVec3& from, const SVec3& to, SVec3* where = nullptr) {
        CollQuery query{};
        query.mesh = Coll_LevelMesh();
        query.stepLimit = QuadFlag::Wall;
        // The end of the movement comes first, then its start.
        Coll_StartSphereQuery(to, from, query, 0);
        if (where) *where = query.hitPoint;
        return query.quadHits;
    }
    // yaw: in degrees.
    SVec3 eyeBehind(const SVec3& kart, int yaw) {
        constexpr int Distance = 200;
        const double angle = yaw * M_PI / 180;
        target = {kart.x * 256, (kart.y + 112) * 256, kart.z * 256};
        LVec3 eye{i32((kart.x - Distance * std::sin(angle)) * 256), (kart.y + 64) * 256, i32((kart.z - Distance * std::cos(angle)) * 256)};
        // Noted before the next call, which changes `eye` in place.
        wanted = {i16(eye.x >> 8), i16(eye.y >> 8), i16(eye.z >> 8)};
        CameraWalls_KeepBefore(camera, eye, target);
        return {i16(eye.x >> 8), i16(eye.y >> 8), i16(eye.z >> 8)};
    }
    RaceCamera& camera = Game().cameras[0];
    LVec3 target{};
    SVec3 wanted{};
};
double distance(const SVec3& a, const SVec3& b) { return std::hypot(a.x - b.x, a.y - b.y, a.z - b.z); }
}  // namespace

TEST(CameraWalls, AKartTurnsOnTheSpotBesideOne) {
    BesideWall view;
    const SVec3 start = Game().level->start[0].position, over{start.x, i16(start.y + 50), start.z};
    SVec3 wall{};
    // Probes 4000 units to one side along z, then to the other if the first finds no wall.
    for (const i16 side : {-4000, 4000})
        if (!wall.z && BesideWall::meetsWall(over, {start.x, over.y, i16(start.z + side)}, &wall)) break;
    ASSERT_NE(wall.z, 0);
    const SVec3 kart{start.x, start.y, i16(wall.z + (wall.z < start.z ? 26 : -26))};  // the kart stands right beside the wall

    SVec3 last = view.eyeBehind(kart, 0);
    int behindWall = 0;
    // Two full turns, so the second starts with the state the first left behind. Without walls a
    // step of 2 degrees at distance 200 moves the eye by about 7, well below the limit of 30.
    for (int yaw = 0; yaw <= 720; yaw += 2) {
        const SVec3 eye = view.eyeBehind(kart, yaw), head{kart.x, i16(kart.y + 112), kart.z};
        behindWall += BesideWall::meetsWall(head, view.wanted);
        ASSERT_FALSE(BesideWall::meetsWall(head, eye)) << yaw;
        ASSERT_LT(distance(eye, last), 30) << "a jerk at " << yaw;
        last = eye;
    }
    // Out of 361 angles; with few blocked ones the test would prove little.
    EXPECT_GT(behindWall, 150) << "the camera had to move";
}

TEST(CameraWalls, FarFromThemTheCameraStaysWhereItIs) {
    BesideWall view;
    const SVec3 start = Game().level->start[0].position;
    // Both points are cut to whole units the same way, so a distance of zero means no visible
    // correction.
    for (int yaw = 0; yaw < 360; yaw += 15) EXPECT_EQ(distance(view.eyeBehind(start, yaw), view.wanted), 0) << yaw;
}
