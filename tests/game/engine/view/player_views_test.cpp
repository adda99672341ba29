/*
 * Checks the part of the screen and the projection distance that a player gets, and the rotation
 * that turns a model towards the camera.
 */
#include "game/engine/view/player_views.h"

#include <gtest/gtest.h>

TEST(Views, SharesTheScreenAmongThePlayers) {
    struct Place {
        i32 player, players;
        i16 x, y, width, height;
        i32 distance;
    };
    // Two halves of 106 lines and a gap of 4 make up the 216 lines. With three or more players the
    // width is about halved, and so is the projection distance.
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

TEST(Views, ModelsThatFaceTheCameraStandUpright) {
    constexpr GteMatrix Plain{{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0};
    for (const LVec3& place : {LVec3{0, 0, 1000}, LVec3{1000, 0, 1000}, LVec3{-3000, 200, 100}}) {
        const GteMatrix seen = Camera_ViewFromDirection(place, false, Plain);
        EXPECT_LT(seen.m[1][1], 0) << "the top of the model is at the top of the picture, where y is least";
        // The dot product leaves out the height, since the model turns but stays upright.
        EXPECT_LT(i64(seen.m[0][2]) * place.x + i64(seen.m[2][2]) * place.z, 0) << "its front looks at the camera";
    }
}
