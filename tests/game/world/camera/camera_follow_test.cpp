#include "core/ids/archive.h"
#include "game/engine/driver.h"
#include "game/world/camera/camera_follow.h"
#include "game/world/collision/coll.h"
#include "tests/support/fresh_game.h"
#include "tests/support/test_level.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace ids;

TEST(CameraFollow, ComesCloserSoonAfterTheKartHasStopped) {
    const FreshLevel fresh;
    GameState& game = Game();
    game.level = TestLevel_Load(Archive::level(Level::DustbowlGorge) + 1);
    RaceCamera& camera = game.cameras[0];
    CameraView& out = game.viewRecords[0];
    const StartPosition& place = game.level->start[0];
    const SVec3& start = place.position;
    Driver driver{};
    driver.headingYaw = i16((place.angles.y + 1024) & 4095);
    driver.position = {start.x << 8, start.y << 8, start.z << 8};
    const auto distanceAt = [&](i16 speed, int frames) {
        driver.speed = speed;
        while (frames-- > 0) {
            CollQuery query{};
            Camera_FollowDriver(camera, driver, out, query, Camera_ChaseEntry(camera));
        }
        return std::hypot(out.position.x - start.x, out.position.z - start.z);
    };
    const double near = distanceAt(0, 30), far = distanceAt(12000, 90);
    EXPECT_GT(far, near + 30);
    EXPECT_NEAR(distanceAt(0, 60), near, 2);
    game.level = nullptr;
}
