// After the player leaves a race, the next race runs as in a newly started program.
#include "core/ids/level.h"
#include "tests/support/pad_presses.h"
#include "tests/support/recorded_race.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <sstream>
#include <utility>

using namespace ids;

namespace {

// Compares races frame by frame through the hashes that the program writes, to find state that an
// abandoned race leaves behind. The first functions build pad scripts that leave a race in
// different ways, and those used with playOn() must end at the main menu, where it goes on into a
// time trial. lastRaceOf() then reads that trial's frames from the file, and expectSameTrial()
// compares them with those of a program that did nothing else before.
PadPresses quit(PadPresses pad = {}) { return pad.see("race").press("     Z").see("pause").press("UX"); }
// Quitting an adventure race leads to the hub and not to the menu, so a second pause and quit
// follow there.
PadPresses quitThroughTheHub(PadPresses pad = quit()) { return pad.see("hub").press("               Z").see("pause").press("UX"); }

PadPresses quitWithAStoppedClock() {  // breaks a time crate, which stops the clock of the relic race
    PadPresses pad;
    pad.see("race").press("       ").hold('L', 12).press("     Z").see("pause").press("UX");
    // The pause falls shortly after the crate, so that the race is left while its clock still
    // stands.
    return quitThroughTheHub(pad);
}

PadPresses restartAndQuit() {
    PadPresses pad;
    pad.see("race").press("     Z").see("pause").press("DX").see("start").press(" ");
    return quit(pad);
}

PadPresses lookForAnotherTrack() {
    PadPresses pad;
    return pad.see("race").press("     Z").see("pause").press("DDDX").see("tracks").press("T").see("racers").press("T");
}

// Needs the recorded ghost that expectSameTrial() puts into the folder, as there would be nothing
// to watch without it.
PadPresses watchAGhostAndQuit() {
    PadPresses pad;
    pad.see("menu").press("DX DDX").see("tracks").press("X").see("ghosts").press("  RX");
    return quit(pad);
}

PadPresses interruptTheDemo() {  // any button ends the demo
    PadPresses pad;
    return pad.see("start").press("T");
}

struct Left {
    const char* name;
    std::vector<std::string> variables;  // VEK_DEV switches that start the race which the player leaves
    PadPresses way;
};

using Frames = std::vector<std::string>;  // for each frame the hashes of karts, objects and clocks

// Adds the way from the main menu through a whole time trial to the script it gets. With an empty
// script and no variables, this is the fresh program that serves as the standard.
ProgramEnd playOn(const PlayFolder& play, std::vector<std::string> variables, PadPresses pad) {
    pad.see("menu").press(" DX DX").see("racers").press("X").see("tracks").press(" DX").see("results").press("T");
    variables.insert(variables.end(), {pad.variable(), "VEK_DEV_AUTOPILOT=1", "VEK_DEV_HASH=hashes", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_AFTER_PAD=1"});
    return play.play(variables);
}

// Keeps the frames since the level number last changed. For the levels 0, 0, 3, 3 the list is
// emptied at the first 3 and two frames remain. Attempts at the same level that follow each other
// directly stay together in one list.
Frames lastRaceOf(const PlayFolder& play) {
    Frames frames;
    std::istringstream lines(play.read("hashes"));
    std::string line;
    // The first line is read and dropped, as it isn't a frame.
    std::getline(lines, line);
    for (int raced = -1; std::getline(lines, line);) {
        int number = 0, level = 0;
        std::string karts, objects, clocks;
        std::istringstream(line) >> number >> level >> karts >> objects >> clocks;
        if (std::exchange(raced, level) != level) frames.clear();
        // The frame number is left out, because the trial begins later in a program that ran
        // another race before.
        frames.push_back(karts + ' ' + objects + ' ' + clocks);
    }
    return frames;
}

void expectSameTrial(const Left& left, const Frames& expected) {
    SCOPED_TRACE(left.name);
    const PlayFolder play;
    RecordedRace_Add(play, Level::MarlinBay, RecordedRace_AddGhost(play, Level::MarlinBay, 200000));
    const ProgramEnd end = playOn(play, left.variables, left.way);
    ASSERT_EQ(end.status, 0) << end.out << end.err;
    const Frames frames = lastRaceOf(play);
    // Equal lengths are required first, so that the index found below is valid in both lists or is
    // the end of both.
    ASSERT_EQ(frames.size(), expected.size());
    const std::size_t at = std::size_t(std::ranges::mismatch(frames, expected).in1 - frames.begin());
    // The texts are put together only if the comparison fails, and then the index lies inside both
    // lists. It names the first frame that differs.
    EXPECT_EQ(at, frames.size()) << "there it was " << expected[at] << " and is " << frames[at] << "; VEK_DEV_HASH_FIELDS tells more";
}
}  // namespace

TEST(LeftRaces, AreFollowedByTheTimeTrialOfAFreshProgram) {
    const Left races[] = {
        {"an arcade race, begun again and quit", {"VEK_DEV_RACE=0"}, restartAndQuit()},
        {"a time trial, for another track", {"VEK_DEV_MODE=tt", "VEK_DEV_RACE=0"}, lookForAnotherTrack()},
        {"a battle", {"VEK_DEV_MODE=battle", "VEK_DEV_RACE=18", "VEK_DEV_PLAYERS=2", "VEK_DEV_BATTLE=lives", "VEK_DEV_LIMIT=3"}, quit()},
        {"a boss race, through the hub", {"VEK_DEV_MODE=boss", "VEK_DEV_RACE=6"}, quitThroughTheHub()},
        {"a relic race whose clock stands", {"VEK_DEV_MODE=adv", "VEK_DEV_RACES=3r"}, quitWithAStoppedClock()},
        {"a demo", {"VEK_DEV_DEMO=0"}, interruptTheDemo()},
        {"a ghost that was watched", {}, watchAGhostAndQuit()},
    };
    const PlayFolder fresh;
    ASSERT_EQ(playOn(fresh, {}, {}).status, 0);
    const Frames expected = lastRaceOf(fresh);
    // Guards against a standard that is empty or very short, with which the comparisons would
    // prove little.
    ASSERT_GT(expected.size(), 1000u);
    for (const Left& left : races) expectSameTrial(left, expected);
}

TEST(LeftRaces, ATimeTrialBegunAgainIsTheSame) {
    constexpr std::ptrdiff_t Compared = 500;
    const PlayFolder play;
    PadPresses pad;
    // Drives for a while and restarts, twice, so that the file holds three attempts at the same
    // level.
    for (int attempt = 0; attempt < 2; ++attempt) pad.see("race").press(std::string(40, ' ') + "Z").see("pause").press("DX");
    pad.see("race").press("T");
    const ProgramEnd end = play.play({"VEK_DEV_MODE=tt", "VEK_DEV_RACE=0", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_HASH=hashes", "VEK_DEV_NO_PICTURES=1",
                                      "VEK_DEV_EXIT_AFTER_PAD=1", pad.variable()});
    ASSERT_EQ(end.status, 0) << end.out << end.err;
    // The level never changes here, so the list contains all attempts one after another.
    Frames frames = lastRaceOf(play);
    for (std::string& frame : frames) frame.erase(frame.rfind(' '));  // removes the hash of the clocks, which differ after a restart
    // Looks for the start of the next attempt by its first frame. The search begins 500 frames
    // later, so it can't find the first frame itself or early ones equal to it.
    const auto again = std::ranges::find(frames.begin() + Compared, frames.end(), frames.front());
    // Also fails when nothing was found, since the difference is 0 then. For a start at 620, the
    // frames 620 to 1119 are compared with 0 to 499.
    ASSERT_GT(frames.end() - again, Compared);
    EXPECT_TRUE(std::equal(again, again + Compared, frames.begin()));
}

TEST(LeftRaces, AnArcadeRaceIsDrivenThreeTimes) {
    const PlayFolder play;
    PadPresses pad;
    for (int race = 0; race < 3; ++race) pad.see("results").press("        X").see("menu").press("X").see("start").press("T");
    const ProgramEnd end =
        play.play({"VEK_DEV_RACE=0", "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_AFTER_PAD=1", pad.variable()});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    // Three races are begun, yet the level may be loaded only once.
    EXPECT_EQ(end.loads("gorge"), 1) << "and begins anew without the disc";
}
