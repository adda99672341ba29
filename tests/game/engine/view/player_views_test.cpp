#include "game/engine/view/player_views.h"
#include "tests/support/fresh_game.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace {
CameraView lookingAlongZ() {  // cameras see the world upside down: their pitch starts at half a turn
    CameraView view{};
    View_SetupForPlayer(view, 0, 1);
    view.position = {1000, 200, -3000};
    view.angles = {2048, 2048, 0};
    Camera_BuildFrustum(view);
    return view;
}
bool seesPoint(const CameraView& view, i32 x, i32 y, i32 z) {
    const SVec3 at = {i16(x), i16(y), i16(z)};
    return View_SeesBox(view, at, at);
}
}  // namespace

TEST(Views, SharesTheScreenAmongThePlayers) {
    struct Place {
        i32 player, players;
        i16 x, y, width, height;
        i32 distance;
    };
    for (const Place& p :
         {Place{0, 1, 0, 0, 512, 216, 256}, Place{1, 2, 0, 110, 512, 106, 256}, Place{1, 3, 259, 0, 253, 106, 128}, Place{3, 4, 259, 110, 253, 106, 128}}) {
        CameraView view{};
        View_SetupForPlayer(view, p.player, p.players);
        EXPECT_EQ(view.x, p.x);
        EXPECT_EQ(view.y, p.y);
        EXPECT_EQ(view.width, p.width);
        EXPECT_EQ(view.height, p.height);
        EXPECT_EQ(view.projectionDistance, p.distance);
    }
}

TEST(Views, SeeWhatLiesInThePicture) {
    const FreshGame fresh;
    const CameraView view = lookingAlongZ();
    const i32 ahead = view.cameraMatrix.m[2][2] > 0 ? 1 : -1;
    ASSERT_GE(std::abs(view.cameraMatrix.m[2][2]), 4090);
    const i32 far = view.position.z + ahead * 2000;
    EXPECT_TRUE(seesPoint(view, view.position.x, view.position.y, far));
    EXPECT_TRUE(seesPoint(view, view.position.x + 1900, view.position.y, far));
    EXPECT_FALSE(seesPoint(view, view.position.x + 2200, view.position.y, far));
    EXPECT_FALSE(seesPoint(view, view.position.x - 2200, view.position.y, far));
    EXPECT_TRUE(seesPoint(view, view.position.x, view.position.y - 1400, far));
    EXPECT_FALSE(seesPoint(view, view.position.x, view.position.y - 1700, far));
    EXPECT_FALSE(seesPoint(view, view.position.x, view.position.y, view.position.z - ahead * 2000));
    const SVec3 low = {-30000, -30000, -30000}, high = {30000, 30000, 30000};
    EXPECT_TRUE(View_SeesBox(view, low, high));
}
