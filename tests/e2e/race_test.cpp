// A second run of a race must move all karts in exactly the same way.
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {
// Drives the same race in two separate folders and compares the dumps of the karts, after a look
// at the first run's results shows that the race really got going. The results are read from a CSV
// file into one Result per line.
struct Result {
    int driver, raceMs, rank, lap, distanceToFinish, trackLength;
};
std::vector<Result> readResults(const std::string& text) {
    std::istringstream lines(text);
    std::string line;
    std::vector<Result> results;
    // The first line is dropped unread, as it holds no result.
    std::getline(lines, line);
    // Reading ends at the first line without six numbers. Lines after it are lost, which the test
    // notices by the count of eight.
    for (Result r; std::getline(lines, line) &&
                   std::sscanf(line.c_str(), "%d,%d,%d,%d,%d,%d", &r.driver, &r.raceMs, &r.rank, &r.lap, &r.distanceToFinish, &r.trackLength) == 6;)
        results.push_back(r);
    return results;
}

void drive(const PlayFolder& play) {
    const ProgramEnd end = play.play({"VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_RESULTS=results.csv", "VEK_DEV_RESULTS_MS=2500",
                                      "VEK_DEV_DRIVER_DUMP=karts.bin", "VEK_DEV_EXIT_FRAME=400"});
    EXPECT_EQ(end.status, 0) << end.err << end.out;
}
}  // namespace

TEST(Race, DrivesItselfFromTheTitleIntoARace) {
    const PlayFolder play, again;
    drive(play);
    const std::vector<Result> results = readResults(play.read("results.csv"));
    ASSERT_EQ(results.size(), 8u);
    const Result& player = results[0];
    EXPECT_EQ(player.lap, 0);
    EXPECT_GT(player.trackLength, 10000);
    // With a track length of 40000, the distance must lie between 20000 and 39500.
    EXPECT_LT(player.distanceToFinish, player.trackLength - 500) << "it has not left the start line";
    EXPECT_GT(player.distanceToFinish, player.trackLength / 2);

    drive(again);
    const std::string karts = play.read("karts.bin");
    // That is 3,820,800 bytes. Without this minimum, two empty dumps would pass as equal.
    EXPECT_GT(karts.size(), std::size_t(8 * 1592 * 300));
    EXPECT_TRUE(karts == again.read("karts.bin")) << "all eight karts are the same, byte for byte, in every frame";
}
