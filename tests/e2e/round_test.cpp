// What players usually do, in the real program.
#include "tests/support/shots.h"
#include "tests/support/test_disc.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {
// Plays whole races with presses timed by frame and judges them by the program's messages, the
// files it leaves and pictures of single frames. The helper makes the folder for the pictures
// before the start and checks the exit status, so the tests only look at the outcome. A test can
// compare only frames that its first picture and its interval produce, and the program must run
// past the last of them.
ProgramEnd drive(const PlayFolder& play, std::vector<std::string> variables, const std::string& disc = {}) {
    std::filesystem::create_directories(play / "shots");
    variables.push_back("VEK_DEV_SHOT_DIR=shots");
    const ProgramEnd end = play.play(variables, disc);
    EXPECT_EQ(end.status, 0) << end.err << end.out;
    return end;
}
}  // namespace

TEST(Round, ARaceIsDrivenToItsResultsAndOnceMoreThenLeft) {
    const PlayFolder play;
    // The two presses of X leave the results and start the next race. Later Z pauses, five steps
    // down reach the last choice and X takes it.
    const std::string results = "1000:X,1060:X", pauseAndQuit = "1300:Z,1310:D,1314:D,1318:D,1322:D,1326:D,1330:X";
    const ProgramEnd end = drive(play, {"VEK_DEV_RACE=0", "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_PAD=" + results + "," + pauseAndQuit,
                                        "VEK_DEV_SHOT_FROM=225", "VEK_DEV_SHOT_EVERY=200", "VEK_DEV_EXIT_FRAME=1430"});
    EXPECT_EQ(end.loads("gorge"), 1) << "a race begins anew without the disc";
    EXPECT_EQ(end.loads("screen1"), 2) << "before the races and after them";
    // Pictures are taken at 225 plus multiples of 200, thus at 625, 1225 and 1425 too. The presses
    // at 1000 and 1060 bring the second race to the same moment at 1225 as the first at 225;
    // moving them breaks this comparison.
    EXPECT_LT(Shot_Difference(play, 225, play, 1225), 3) << "the second race starts like the first";
    EXPECT_GT(Shot_Difference(play, 225, play, 625), 8) << "meanwhile the kart was elsewhere";
    EXPECT_GT(Shot_Difference(play, 1225, play, 1425), 30) << "the title is no race";
}

TEST(Round, TwoPlayersRaceEachOther) {
    const PlayFolder play;
    // Versus with two players on the first track.
    const ProgramEnd end =
        drive(play, {"VEK_DEV_PAD=30:Z,50:D,54:D,58:D,62:X,68:X,74:X,100:X,140:X,150:L,154:L,160:X", "VEK_DEV_PAD2=90:R,110:X", "VEK_DEV_AUTOPILOT=1",
                     "VEK_DEV_SHOT_FROM=500", "VEK_DEV_SHOT_EVERY=1000", "VEK_DEV_EXIT_AFTER_RACE=1", "VEK_DEV_EXIT_FRAME=1600"});
    EXPECT_TRUE(end.said("place 2: driver")) << "both come in\n" << end.out;
    EXPECT_FALSE(end.said("place 3: driver")) << "nobody else drives";
    // The picture is split into an upper and a lower half, one for each player. Areas are given as
    // left, top, right and bottom in parts of the whole, so the lower time is looked for between
    // 0.56 and 0.63.
    for (const double top : {0.0, 0.5}) {
        EXPECT_GT(Shot_Variety(play, 500, {0, top, 1, top + 0.5}), 20) << "each sees the race";
        EXPECT_GT(Shot_Variety(play, 500, {0.02, top + 0.06, 0.2, top + 0.13}), 40) << "and his own time, in front of the sky";
    }
}

TEST(Round, ATimeTrialIsRacedAgainstItsGhost) {
    const PlayFolder play;
    const std::vector<std::string> trial = {"VEK_DEV_MODE=tt", "VEK_DEV_RACE=0", "VEK_DEV_LAPS=3"};
    const std::string disc = play / "testdisc.bin";
    // Gives the disc a path inside the play folder without copying it. This throws if the two
    // places are on different file systems.
    std::filesystem::create_hard_link(TestDisc_Image(), disc);
    const auto with = [&trial](std::vector<std::string> more) {
        more.insert(more.end(), trial.begin(), trial.end());
        return more;
    };
    drive(play, with({"VEK_DEV_AUTOPILOT=1", "VEK_DEV_EXIT_FRAME=1750"}), disc);
    EXPECT_FALSE(std::filesystem::is_empty(play / "test-disc/replays/slot0")) << "the ghost is kept without being asked for";
    for (const char* const others : {"memcards", "records", "replays", "backups"})
        EXPECT_FALSE(std::filesystem::exists(play / others)) << "it would fly through the scenery of other discs";

    // Without the autopilot the kart stays put, so whatever changes on the road beside it is the
    // ghost that the first start left. The pictures run from 270 in steps of 40 up to 510, just
    // before the end at 515.
    drive(play, with({"VEK_DEV_SHOT_FROM=270", "VEK_DEV_SHOT_EVERY=40", "VEK_DEV_EXIT_FRAME=515"}), disc);
    constexpr ShotArea Road = {0.55, 0.6, 0.72, 0.83};  // part of the picture beside the kart, which has stayed at the start; the ghost drives off there
    EXPECT_GT(Shot_Difference(play, 270, play, 310, Road), 5) << "the ghost drives off";
    EXPECT_LT(Shot_Difference(play, 470, play, 510, Road), 1.5) << "and is gone, with that of the track";
}
