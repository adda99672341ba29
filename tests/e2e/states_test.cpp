// A race from a saved state and a replayed run must go exactly like the original.
#include "core/ids/pad.h"
#include "states/replay_file.h"
#include "tests/support/play_folder.h"
#include "tests/support/test_disc.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

namespace {
using Lines = std::vector<std::string>;

// Each kept line starts at its first space, so "812 ab" becomes " ab". A line without a space
// makes substr throw std::out_of_range, because find then returns npos.
Lines hashesOf(const PlayFolder& play, const char* name) {  // leaves out the line numbers, which count from the start of the process
    std::istringstream text(play.read(name));
    Lines lines;
    for (std::string line; std::getline(text, line);) lines.push_back(line.substr(line.find(' ')));
    return lines;
}

// Each test gets its own PlayFolder, and the runs within one test share it. That is how a saved
// state, a recording or a file of hashes gets from one process to the next.
class States : public testing::Test {
protected:
    // One test compares config.ini with this text byte for byte after a replay, so a change here
    // must still be text that the program leaves alone.
    static constexpr const char* Settings = "[Video & QoL]\nskip_intro=1\nfps60=0\npgeo=0\n";
    const PlayFolder play;

    // Runs the program once and leaves its hashes in the play folder under the name `hashes`,
    // where hashesOf finds them. A wrong exit status fails the test but does not stop it, so the
    // checks after the call still run.
    ProgramEnd drive(const char* hashes, std::vector<std::string> variables, std::vector<std::string> arguments = {}) {
        // Replaces what an earlier run of the same test left in the file. The temporary stream
        // closes at the end of this statement, so the text is on disk before the program starts.
        std::ofstream(play / "config.ini") << Settings;
        for (const char* const always : {"VEK_DEV_FAST=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_NO_PICTURES=1"}) variables.push_back(always);
        variables.push_back(std::string("VEK_DEV_HASH=") + hashes);
        arguments.insert(arguments.begin(), {"--disc", TestDisc_Image()});
        const ProgramEnd end = play.run(arguments, variables);
        EXPECT_EQ(end.status, 0) << end.out << end.err;
        return end;
    }

    // Saves a state in one run, loads it in another, and compares the last 300 frames of both.
    void saveAndGoOn(const std::vector<std::string>& race) {
        // The first run ends at frame 600 + 300 + 10 = 910 and the second at 150 + 300 + 10 = 460.
        // Both ends lie 310 frames after the saved moment, so the last 300 lines belong to the
        // same frames of the race. The 10 spare frames keep the load itself out of the comparison.
        constexpr int Saved = 600, Loaded = 150, Compared = 300;
        const auto with = [&](std::vector<std::string> more) {
            more.insert(more.end(), race.begin(), race.end());
            return more;
        };
        // Has to come first: the second run loads the state that this one leaves in the shared
        // folder.
        drive("first", with({"VEK_DEV_SAVE_STATE=" + std::to_string(Saved), "VEK_DEV_EXIT_FRAME=" + std::to_string(Saved + Compared + 10)}));
        const ProgramEnd end =
            drive("second", with({"VEK_DEV_LOAD_STATE=" + std::to_string(Loaded), "VEK_DEV_EXIT_FRAME=" + std::to_string(Loaded + Compared + 10)}));
        // Tells a load that never happened apart from a race that went on differently.
        EXPECT_TRUE(end.said("[VEK State] loaded quick state")) << end.out;
        const Lines first = hashesOf(play, "first"), second = hashesOf(play, "second");
        // With fewer lines, `end() - Compared` below would point before the beginning. std::equal
        // does not check the length of the second range either.
        ASSERT_GT(first.size(), std::size_t(Compared));
        ASSERT_GT(second.size(), std::size_t(Compared));
        EXPECT_TRUE(std::equal(first.end() - Compared, first.end(), second.end() - Compared));
    }

    // Gives the first recording it meets, in no fixed order, so a test should record only once in
    // its folder. The result is empty if the folder holds no recording; if the folder itself is
    // missing, the iterator throws.
    std::string report() const {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(play / "debug/reports"))
            if (entry.path().filename() == "input.vekreplay") return entry.path();
        return {};
    }
};
}  // namespace

TEST_F(States, ARaceGoesOnInAnotherProcess) { saveAndGoOn({"VEK_DEV_RACE=0"}); }
TEST_F(States, ARaceOfFourGoesOnInAnotherProcess) { saveAndGoOn({"VEK_DEV_RACE=3", "VEK_DEV_PLAYERS=4"}); }
TEST_F(States, AHubGoesOnInAnotherProcess) { saveAndGoOn({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26"}); }

TEST_F(States, ARecordedRunPlaysAgainAndTellsWhereItDiffers) {
    constexpr u32 Changed = 450;
    const std::string race = "VEK_DEV_RACE=0";
    // The recorded run jumps back from frame 350 to the state of frame 200. The replay below gets
    // no variables for saving or loading, so its own load has to come from the recording.
    drive("recorded", {race, "VEK_DEV_SAVE_STATE=200", "VEK_DEV_LOAD_STATE=350", "VEK_DEV_EXIT_FRAME=600"}, {"--record"});
    const std::string path = report();
    ASSERT_FALSE(path.empty());
    const ProgramEnd again = drive("played", {race}, {"--replay", path});
    EXPECT_TRUE(again.said("[VEK Replay] replay finished after 599 frames")) << again.out;
    EXPECT_FALSE(again.said("divergence")) << again.out;
    EXPECT_TRUE(again.said("[VEK State] loaded quick state")) << "as the player did\n" << again.out;
    const Lines recorded = hashesOf(play, "recorded"), played = hashesOf(play, "played");
    // The replay may end a little earlier than the recorded run, so only its own lines are
    // compared. This check keeps std::equal from reading past the end of `recorded`.
    ASSERT_GE(recorded.size(), played.size());
    EXPECT_TRUE(std::equal(played.begin(), played.end(), recorded.begin()));

    {  // changes the recording: in one frame the player presses START
        // Opening with both in and out keeps the contents; out alone would empty the file.
        std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
        // The file is a header followed by frames of equal size, so frame 450 starts 450 frame
        // sizes after the header.
        const auto place = std::streamoff(sizeof(ReplayHeader) + Changed * sizeof(ReplayFrame));
        ReplayFrame frame;
        file.seekg(place).read(reinterpret_cast<char*>(&frame), sizeof frame);
        // A cleared bit means a pressed button.
        frame.pads[0].buttons &= u16(~ids::RawPad::Start);
        // The seal must match the changed contents. Otherwise the frame would count as corrupt, as
        // frame 3 does further down, and playback would not get as far as a divergence.
        ReplayFrame_Seal(frame);
        file.seekp(place).write(reinterpret_cast<const char*>(&frame), sizeof frame);
    }
    const ProgramEnd other = drive("changed", {race}, {"--replay", path});
    // The text stops after "45", so it accepts frames 450 to 459: the press may show in the
    // compared values a few frames after it happens.
    EXPECT_TRUE(other.said("[VEK Replay] divergence at replay frame 45")) << other.out;
    EXPECT_TRUE(other.said("[VEK Replay] expected vsync=") && other.said("[VEK Replay] live     vsync=")) << other.out;

    // Overwrites the first byte of frame 3 without sealing the frame again.
    std::fstream(path, std::ios::in | std::ios::out | std::ios::binary).seekp(sizeof(ReplayHeader) + 3 * sizeof(ReplayFrame)).put('?');
    // Does not go through drive, which expects status 0: a corrupt recording ends the program with
    // 1.
    const ProgramEnd damaged = play.run({"--disc", TestDisc_Image(), "--replay", path}, {"VEK_DEV_FAST=1"});
    EXPECT_TRUE(damaged.said("[VEK Replay] corrupt replay frame 3")) << damaged.out;
    EXPECT_EQ(damaged.status, 1);
}

// The recorded run saves boxes. The replay must not change the player's own boxes.
TEST_F(States, ARunOfSomebodyElseChangesNoFileOfThePlayer) {
    constexpr const char *Buttons =
                             "VEK_DEV_PAD=title+30:Z,menu+20:U,26:U,32:U,38:U,50:X,options+20:U,30:U,40:X,60:D,70:D,80:X,110:T,140:T,menu+20:D,30:D,40:D,"
                             "50:D,60:D,80:X,140:X,200:X,racers+30:X,tracks+30:X,60:X,100:X,race+80:EJ,200:EH,260:ET",
                         *Boxes = "ap-box-placements-authoring.json";
    std::ofstream(play / "ap-config.txt") << "slot=Ann\n";
    drive("recorded", {Buttons, "VEK_DEV_EXIT_AFTER_PAD=1"}, {"--record"});
    // Without saved boxes in the recording, the comparison at the end would hold even if replays
    // did write to the player's file.
    ASSERT_NE(play.read(Boxes), "") << "the run has saved boxes";
    std::filesystem::remove(std::filesystem::path(report()).replace_filename("settings.txt"));  // the replay then uses the player's own settings
    const std::string own = R"({"placements": [{"level_id": 3, "level": "X", "pos": [100, 7, 9], "rot_y": 1}]})";
    // Written after the recording and before the replay, so any save during the replay would
    // replace this text.
    std::ofstream(play / Boxes) << own;
    const ProgramEnd end = drive("played", {}, {"--replay", report()});
    EXPECT_TRUE(end.said("[VEK Replay] replay finished after")) << end.out;
    EXPECT_EQ(play.read(Boxes), own);
    // drive wrote this text just before the replay, so any difference comes from the replay
    // itself.
    EXPECT_EQ(play.read("config.ini"), Settings);
}

// Playback has to restore the battle while the program is still loading its first level.
TEST_F(States, ARecordingFromTheMiddleOfABattlePlaysInAFreshProgram) {
    drive("recorded",
          {"VEK_DEV_MODE=battle", "VEK_DEV_RACE=18", "VEK_DEV_PLAYERS=2", "VEK_DEV_HOST_KEY=F9", "VEK_DEV_HOST_KEY_FRAME=500", "VEK_DEV_EXIT_FRAME=700"},
          {"--record", "--toggle"});
    // The fresh program is told no mode, level or number of players; all of that has to come from
    // the recording.
    const ProgramEnd again = drive("played", {}, {"--replay", report()});
    EXPECT_TRUE(again.said("[VEK Replay] replay finished after")) << again.out;
    EXPECT_FALSE(again.said("divergence")) << again.out;
}

TEST_F(States, ACapturedFrameHasAPictureAndAStateThatLoads) {
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\n";
    // The program is told to exit three frames after the key, so the state is still to be written
    // when the exit is due.
    const ProgramEnd end = play.play({"VEK_DEV_RACE=0", "VEK_DEV_HOST_KEY=F7", "VEK_DEV_HOST_KEY_FRAME=150", "VEK_DEV_EXIT_FRAME=153"});
    EXPECT_TRUE(end.said("[VEK State] saved quick state")) << "the program waits for it\n" << end.out;
    const std::filesystem::directory_iterator folders(play / "debug/captures");
    // The end iterator must not be dereferenced, so the test stops here if nothing was captured.
    ASSERT_NE(folders, std::filesystem::directory_iterator());
    const std::filesystem::path folder = folders->path();
    EXPECT_NE(play.read("debug/captures/" + folder.filename().string() + "/where.txt").find("level=0"), std::string::npos);
    // The lower limit on the size keeps a file with little more than a header from counting as a
    // picture.
    const auto isPicture = [](const auto& file) { return file.path().extension() == ".bmp" && file.file_size() > 100'000; };
    EXPECT_TRUE(std::any_of(std::filesystem::directory_iterator(folder), {}, isPicture));
    // Names the state file inside the capture folder, so the load proves that this very file is
    // usable.
    const ProgramEnd loaded =
        drive("hashes", {"VEK_DEV_RACE=0", "VEK_DEV_STATE_FILE=" + (folder / "state.vekstates").string(), "VEK_DEV_LOAD_STATE=150", "VEK_DEV_EXIT_FRAME=170"});
    EXPECT_TRUE(loaded.said("[VEK State] loaded quick state")) << loaded.out;
}
