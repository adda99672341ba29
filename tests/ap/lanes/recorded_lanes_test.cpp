/*
 * Races robots on lanes made from recorded laps, on several courses. The course's own lanes are
 * sampled as if a kart had driven them, stored as lap files of two drivers in a work folder, and
 * put in place of the first lanes by the feature's raceStart. The race must exist before the laps
 * are stored, since its lanes are what gets recorded, and raceStart must come after the files are
 * there.
 */
#include "ap/lanes/lap_shape.h"
#include "ap/lanes/lap_store.h"
#include "ap/runtime/features.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "tests/support/robot_race.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

extern const ApFeature ApRecordedLanes;

namespace {
// Takes four samples from each node towards the next, and from the last node back to the first.
// From 10 to 14, part 1 gives 2560 + 256 = 2816, which is 11 in the 1/256 units of the samples.
std::vector<LapSample> driveOnLane(int number) {
    constexpr int Between = 4;
    const NavFrame* const frames = Globals().navFirstFrame[number];
    const int count = Globals().navHeader[number]->frameCount;
    std::vector<LapSample> samples;
    for (int i = 0; i < count; ++i)
        for (int part = 0; part < Between; ++part) {
            const SVec3 &a = frames[i].position, &b = frames[(i + 1) % count].position;
            const auto mean = [part](int from, int to) { return 256 * from + 256 * (to - from) * part / Between; };
            samples.push_back({{mean(a.x, b.x), mean(a.y, b.y), mean(a.z, b.z)}, i16(frames[i].yaw * 16), 0, frames[i].zone});
        }
    return samples;
}

// A failed ASSERT ends this helper but not the test that called it.
void store(int level, int lane, const char* driver) {
    auto shape = Lap_Decimate(driveOnLane(lane));
    ASSERT_TRUE(shape);
    const LapFile file{
        .track = {.level = level},
        .build = "test",
        .driver = driver,
        .settings = {},
        .mode = 0,
        .laps = {{.frames = 900, .samples = 900, .shortcut = Shortcut::None, .masks = 0, .turbos = 0, .nodes = shape->nodes, .times = shape->times}}};
    std::vector<u8> data;
    ASSERT_EQ(LapFile_Write(file, data), LapFileResult::Ok);
    ASSERT_FALSE(NavRec_StoreFile(level, data).empty());
}

// The folder is a member, so it is there before SetUp and until after TearDown. The settings are
// global and are put back to their defaults for the tests that follow.
class RecordedLanes : public testing::TestWithParam<int> {
protected:
    const WorkFolder folder;
    void SetUp() override { g_settings.navUseRecorded = true; }
    void TearDown() override { g_settings = {}; }
};
}  // namespace

TEST_P(RecordedLanes, EightKartsFinishOnThem) {
    constexpr int MostFrames = 9000;
    RobotRace race(GetParam());
    store(GetParam(), 0, "ANN");
    store(GetParam(), 2, "BOB");
    ApRecordedLanes.raceStart(Game());
    // A decimated lap has 230 nodes, which is how a recorded lane is told from one of the course.
    // Two files fill lanes 0 and 1, so lane 2 must keep its own count.
    EXPECT_EQ(Globals().navHeader[0]->frameCount, 230);
    EXPECT_EQ(Globals().navHeader[1]->frameCount, 230);
    EXPECT_NE(Globals().navHeader[2]->frameCount, 230) << "two drivers, two lanes";
    // A result below the limit means that the race ended by itself and wasn't cut off.
    EXPECT_LT(race.run(3, MostFrames), MostFrames);
}
INSTANTIATE_TEST_SUITE_P(Courses, RecordedLanes, testing::Values(0, 6, 10, 14));
