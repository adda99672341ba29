/*
 * Sets the camera's environment switches, has them read, and then moves the global frame counter
 * by hand to see which pose or nudge applies at each frame. The tour goes before the fixed camera
 * while it runs, and the nudge is tried separately. Switches and counter outlive the test, so it
 * puts both back at the end.
 */
#include "core/dev_switches.h"
#include "game/world/dev/dev_camera.h"
#include "tests/support/work_folder.h"

#include <cstring>
#include <gtest/gtest.h>

TEST(DevCamera, TourThenFixedCameraAndOneNudge) {
    const WorkFolder folder;
    folder.write("tour", "7 1 2 3 4 5 6\n1030 10 20 30 40 50 60\n8 1 2\n");
    setenv("VEK_DEV_CAMERA_TOUR", "tour", 1);
    setenv("VEK_DEV_CAMERA_TOUR_FROM", "100", 1);
    setenv("VEK_DEV_CAMERA", "-1,-2,-3,11,12,13", 1);
    setenv("VEK_DEV_NUDGE", "y", 1);
    setenv("VEK_DEV_NUDGE_BY", "5", 1);
    setenv("VEK_DEV_NUDGE_FRAME", "50", 1);
    Dev_ReadCameraSwitches();
    std::memset(g_devObjectPositions, 0, sizeof g_devObjectPositions);  // an earlier test may have left positions here
    g_devObjectPositions[6][0] = 1000;
    int& frame = Dev_Switches().frameCounter;
    const int before = frame;
    // Returns the six numbers of the pose, or an empty list if the camera isn't overridden.
    const auto pose = [&](int at, i32 camera = 0) {
        i16 p[3] = {}, a[3] = {};
        frame = at;
        return Dev_CameraOverride(camera, p, a) ? std::vector<int>{p[0], p[1], p[2], a[0], a[1], a[2]} : std::vector<int>();
    };
    const std::vector<int> fixed = {-1, -2, -3, 11, 12, 13};
    EXPECT_EQ(pose(99), fixed);
    EXPECT_EQ(pose(119), (std::vector<int>{1, 2, 3, 4, 5, 6}));
    // The second pose begins 20 frames after the first, and its x is the 10 from the file plus the
    // 1000 stored as the object's position.
    EXPECT_EQ(pose(120), (std::vector<int>{1010, 20, 30, 40, 50, 60}));
    // The file's third line is incomplete and adds no pose, so the fixed camera is back after two
    // poses of 20 frames.
    EXPECT_EQ(pose(140), fixed);
    EXPECT_EQ(pose(120, 1), std::vector<int>());

    i16 p[3] = {}, a[3] = {};
    // Frame 50 comes twice and each round makes two calls, yet y must have grown by 5 just once.
    for (const int at : {49, 50, 50, 51}) {
        frame = at;
        Dev_ApplyNudge(1, p, a);
        EXPECT_EQ(Dev_ApplyNudge(0, p, a), 4);
    }
    EXPECT_EQ(p[1], 5);
    frame = before;
    for (const char* name : {"TOUR", "TOUR_FROM"}) unsetenv((std::string("VEK_DEV_CAMERA_") + name).c_str());
    for (const char* name : {"CAMERA", "NUDGE", "NUDGE_BY", "NUDGE_FRAME"}) unsetenv((std::string("VEK_DEV_") + name).c_str());
    // Read again after the variables are removed, since the switches keep what was read last.
    Dev_ReadCameraSwitches();
}
