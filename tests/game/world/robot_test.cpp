// Computer karts race on the courses of the test disc.
#include "core/dev_switches.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/world/kart_hits.h"
#include "game/world/robot.h"
#include "tests/support/robot_race.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace ids;

namespace {
constexpr int Seconds = 30, Tracks = 18;  // frames in a second

TEST(Robots, FinishThreeLapsOfEveryTrack) {
    for (int track = 0; track < Tracks; ++track) {
        RobotRace race(track);
        const int frames = race.run(3, 400 * Seconds);
        for (const Driver* driver : Game().drivers) {
            // Ends the test on an empty seat, since the next lines read through the pointer.
            ASSERT_TRUE(driver) << track;
            EXPECT_GE(driver->lapIndex, 3) << "track " << track << ", kart " << int(driver->driverId) << ", " << frames << " frames, at "
                                           << driver->distanceToFinish << " of the lap, speed " << driver->pathSpeed;
        }
        // Keeps each frame count in the test report under a name such as track7, besides the
        // printed line.
        RecordProperty("track" + std::to_string(track), frames);
        std::printf("track %d: %d frames, fastest %d\n", track, frames, race.fastest);
    }
}

// Boils a one-lap race on track 3 down to one number, so that two races can be compared without
// keeping both.
u64 hashOfRace(u32 seed) {
    RobotRace race(3, seed);
    race.run(1, 60 * Seconds);
    return race.hash();
}
TEST(Robots, SameSeedSameRace) {
    const u64 first = hashOfRace(7);
    EXPECT_EQ(first, hashOfRace(7));
    // A hash that took no notice of the race would pass the line above, so another seed must give
    // another number.
    EXPECT_NE(first, hashOfRace(8));
}
}  // namespace
