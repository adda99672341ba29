// Custom tracks in the real program.
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"
#include "tests/support/publisher_peers.h"
#include "tests/support/test_disc.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <thread>

namespace fs = std::filesystem;

namespace {
// A test need not know whether the program reports a text as news or as a complaint. Used with
// EXPECT_FALSE, it demands that the text appears in neither place.
bool told(const ProgramEnd& end, const std::string& text) { return end.said(text) || end.complained(text); }

// The pin names the package's folder and selects the track in VEK_DEV_CUSTOM; the title is what
// the load message shows.
struct Track {
    std::string pin, title;
};

// GoogleTest builds a new fixture for each test, so no test sees the packages or records of
// another. The hosts are staged in the constructor, before a test can start the program, and both
// members already exist when its body runs.
class CustomTracks : public testing::Test {
protected:
    CustomTracks() { play.stage({{"hosts", peers.hosts()}}); }
    const PublisherPeers peers;  // simulated hosts of the publisher, which offer no files
    const PlayFolder play;

    std::vector<Track> addTracks(const char* folder) const {  // adds tracks to this folder of assets/tracks, and returns them in the menu's order
        const ProgramEnd made = play.runCommand({Places_Program("testdisc").string(), "--packages", play / ("assets/tracks/" + std::string(folder))});
        std::istringstream lines(made.out);
        std::vector<Track> tracks;
        // Each line holds a pin, blanks and a title. The title is read with getline because it may
        // contain blanks, as "Barley Brow" does.
        for (Track track; lines >> track.pin && std::getline(lines >> std::ws, track.title);) tracks.push_back(track);
        EXPECT_EQ(tracks.size(), 3u) << made.out << made.err;
        // The tests pick tracks by index, so the order must not depend on the order in which the
        // tool prints them.
        std::ranges::sort(tracks, {}, &Track::title);
        return tracks;
    }
    std::string fileOf(const Track& track, const char* name) const { return play / ("assets/tracks/packages/" + track.pin + "/" + name); }

    // The caller adds what ends the run, such as an exit frame or the end of the race. The list is
    // taken by value, so the same one can serve several races.
    ProgramEnd race(const Track& track, std::vector<std::string> variables) const {
        // A braced list in a range-based for needs one type for all its elements, hence the
        // explicit std::string around the literals.
        for (const std::string& always : {"VEK_DEV_CUSTOM=" + track.pin, std::string("VEK_DEV_LAPS=1"), std::string("VEK_DEV_NO_PICTURES=1")})
            variables.push_back(always);
        return play.play(variables);
    }
    // Counts files and folders directly inside this folder, without looking into subfolders.
    std::size_t countOf(const char* folder) const { return std::size_t(std::distance(fs::directory_iterator(play / folder), {})); }
};
}  // namespace

// Installing the packages takes an unknown time, so X is pressed again and again.
TEST_F(CustomTracks, FromTheInboxToTheResults) {
    addTracks("inbox");
    std::string presses = "VEK_DEV_PAD=racers+15:X,tracks+20:R";
    // This gives 200 presses, from "100:X" to "20000:X". Presses left over do no harm, since the
    // end of the race ends the run.
    for (int frame = 100; frame <= 20000; frame += 100) presses += "," + std::to_string(frame) + ":X";
    const ProgramEnd end =
        play.play({presses, "VEK_DEV_CHARACTER_SELECT=1", "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_AFTER_RACE=1"});
    EXPECT_EQ(end.status, 0) << end.err << end.out;
    EXPECT_TRUE(told(end, "[CustomSelector] custom track 128 (bytes via group 6) mode=arcade players=1")) << end.out;
    EXPECT_TRUE(told(end, "custom load of \"Barley Brow\"")) << end.out;
    EXPECT_EQ(countOf("assets/tracks/packages"), 3u);
    EXPECT_EQ(countOf("assets/tracks/inbox"), 3u) << "what is installed stays there";
}

// A removed package must not be installed again, although the inbox still contains the package.
TEST_F(CustomTracks, HaveAWholeLife) {
    const Track track = addTracks("inbox").front();
    // Opens the program for its menus alone and leaves after the last press. All visits share one
    // folder, so each finds what the earlier ones installed or removed.
    const auto visit = [&](const PadPresses& pad) {
        return play.play({pad.variable(), "VEK_DEV_MODS=1", "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_NO_PICTURES=1"});
    };
    // These are ASSERTs because everything below needs the three installed packages.
    ASSERT_EQ(visit(PadPresses().see("title").press("Z").see("modtracks").press(".E")).status, 0);
    ASSERT_EQ(countOf("assets/tracks/packages"), 3u);

    // Pauses the custom race, goes from there to the track selection, starts another track and
    // pauses that one too. The load counts below therefore expect exactly one custom track and one
    // track of the disc.
    PadPresses toItsPlace;
    toItsPlace.see("race").press("  Z").see("pause").press("DDDX").see("tracks").press("   D X X").see("race").press("  Z").see("pause").press("T");
    const ProgramEnd raced = race(track, {toItsPlace.variable(), "VEK_DEV_EXIT_AFTER_PAD=1"});
    EXPECT_EQ(raced.status, 0) << raced.out << raced.err;
    EXPECT_EQ(raced.loads("custom"), 1) << raced.out;
    EXPECT_EQ(raced.loads("drains"), 1) << raced.out;

    const ProgramEnd removed = visit(PadPresses().see("title").press("Z").see("modtracks").press("HH").see("modowned").press(".X DX DX.E"));
    EXPECT_EQ(removed.status, 0) << removed.out << removed.err;
    EXPECT_EQ(countOf("assets/tracks/packages"), 2u) << removed.out;
    EXPECT_FALSE(fs::exists(fileOf(track, "track.lev")));
    // The inbox still holds all three packages, so a plain scan would raise the count to 3 again.
    visit(PadPresses().see("title").press("Z").see("modtracks").press(".E"));
    EXPECT_EQ(countOf("assets/tracks/packages"), 2u) << "a new start brings it back";
    // The exit frame is needed because a refused track starts no race that could end the run.
    EXPECT_TRUE(told(race(track, {"VEK_DEV_EXIT_FRAME=300"}), "refused"));
}

TEST_F(CustomTracks, DoNotWaitForTheInbox) {
    // Both folders are empty and so hold no usable package, but their names have 64 characters and
    // can be told apart in the log.
    const std::string installed = "assets/tracks/packages/" + std::string(64, 'a'), waiting = "assets/tracks/inbox/" + std::string(64, 'b');
    for (const std::string& empty : {installed, waiting}) fs::create_directories(play / empty);
    const ProgramEnd end = play.play(
        {PadPresses().see("title").press("Z").see("modtracks").press(".E").variable(), "VEK_DEV_MODS=1", "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_NO_PICTURES=1"});
    const std::string log = play.read("vek-ap.log");
    // A missing text gives npos, the largest value. If the installed folder is missing from the
    // log, this check fails; if the waiting one is missing, it would pass, so the next check asks
    // for that one separately.
    EXPECT_LT(log.find(installed), log.find(waiting)) << log;
    EXPECT_NE(log.find(waiting), log.npos) << end.out;
}

TEST_F(CustomTracks, AreRacedByFourAndMayBeRemovedMeanwhile) {
    const Track track = addTracks("packages").front();
    // Deletes the package as soon as the log shows that its load has begun, while the program is
    // still running. The stop request ends the polling if that line never comes. The thread uses
    // track and play by reference; it is declared after track, and its destructor joins it, so
    // both outlive it.
    std::jthread remover([&](const std::stop_token& stop) {
        while (!stop.stop_requested() && play.read("vek-ap.log").find("custom load of") == std::string::npos)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        fs::remove_all(play / ("assets/tracks/packages/" + track.pin));
    });
    std::string untilItIsChecked;
    // How long the check of the track takes is unknown, so X is repeated 200 times.
    for (int i = 0; i < 200; ++i) untilItIsChecked += "         X";
    PadPresses pad;
    pad.see("title")
        .press("Z")
        .see("menu")
        .press("DDDX DDX X")
        .see("racers")
        .press(" X")
        .see("tracks")
        .press("  R S" + untilItIsChecked);  // S must do nothing: a Relic Race is for one player
    std::vector<std::string> variables = {pad.variable(), "VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_EXIT_AFTER_RACE=1", "VEK_DEV_NO_PICTURES=1"};
    // Players 2 to 4 have a variable each, such as "VEK_DEV_PAD2=racers+25:X".
    for (const char* const other : {"VEK_DEV_PAD2", "VEK_DEV_PAD3", "VEK_DEV_PAD4"}) variables.push_back(std::string(other) + "=racers+25:X");
    const ProgramEnd end = play.play(variables);
    remover.request_stop();
    EXPECT_EQ(end.status, 0) << end.err << end.out;
    EXPECT_TRUE(told(end, "mode=arcade players=4")) << end.out;
    EXPECT_EQ(end.loads("screen1"), 1) << "nothing has led back to the menu";
    EXPECT_EQ(countOf("assets/tracks/packages"), 2u);
}

TEST_F(CustomTracks, KeepTheirOwnRecordsAndGhosts) {
    const std::vector<Track> tracks = addTracks("packages");
    const std::vector<std::string> trial = {"VEK_DEV_MODE=tt", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_EXIT_AFTER_RACE=1"};
    EXPECT_TRUE(told(race(tracks[0], trial), "[Records] ghost saved to custom-records"));
    // The declarators are evaluated from left to right, so the first track is raced again before
    // the third one. Its ghost must be found the second time, and must not turn up on the other
    // track.
    const ProgramEnd again = race(tracks[0], trial), other = race(tracks[2], trial);
    EXPECT_TRUE(told(again, "[Records] saved ghost loaded")) << again.out;
    EXPECT_FALSE(told(other, "[Records] saved ghost loaded")) << other.out;
    // Three races leave four files: the repeated race adds none.
    EXPECT_EQ(countOf("custom-records"), 4u) << "times and ghost of two tracks";
}

TEST_F(CustomTracks, PlayTheirOwnSong) {
    const std::vector<Track> tracks = addTracks("packages");
    // The second track brings music of its own and the first does not, which covers both ways a
    // custom race can get its song.
    const ProgramEnd own = race(tracks[1], {"VEK_DEV_AUTOPILOT=1", "VEK_DEV_EXIT_FRAME=900"}), none = race(tracks[0], {"VEK_DEV_EXIT_FRAME=900"});
    EXPECT_TRUE(told(own, "[CUSTOM MUSIC] started the track's own music")) << own.out;
    EXPECT_TRUE(told(none, "[CUSTOM MUSIC] started fallback music")) << none.out;
}

TEST_F(CustomTracks, AreChosenAgainInARecordedRun) {
    addTracks("packages");
    // Both runs share these settings. The presses are given to the first run alone, because the
    // second has to take them from the recording.
    const std::vector<std::string> menu = {"VEK_DEV_CHARACTER_SELECT=1", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_HASH=hashes"};
    std::vector<std::string> variables = menu;
    variables.insert(variables.end(), {"VEK_DEV_PAD=racers+15:X,tracks+20:R,30:D,40:X", "VEK_DEV_EXIT_FRAME=600", "VEK_DEV_FAST=1"});
    std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\n";
    const ProgramEnd first = play.run({"--disc", TestDisc_Image(), "--record"}, variables);
    EXPECT_TRUE(told(first, "custom load of \"Coral Lagoon\"")) << first.out << first.err;
    std::string recording;
    // The folder of the report is not known beforehand, so the recording is looked up by its file
    // name.
    for (const auto& entry : fs::recursive_directory_iterator(play / "debug/reports"))
        if (entry.path().filename() == "input.vekreplay") recording = entry.path();
    variables = menu;
    variables.push_back("VEK_DEV_FAST=1");
    // No exit frame is set here; the replay must finish by itself.
    const ProgramEnd again = play.run({"--disc", TestDisc_Image(), "--replay", recording}, variables);
    EXPECT_TRUE(told(again, "custom load of \"Coral Lagoon\"")) << again.out << again.err;
    EXPECT_TRUE(told(again, "[VEK Replay] replay finished after")) << again.out;
    EXPECT_FALSE(told(again, "divergence")) << again.out;
}

TEST_F(CustomTracks, OneMayBeNamedInTheSettings) {
    // The same keys also stand before any section and under another one, where they must not
    // count: lev stays "a.lev" without the blanks around it, and vrm stays empty in spite of
    // "b.vrm". The revision "12a" is reported and 1 is used instead.
    std::ofstream(play / "config.ini") << "custom_track_lev=before any section\n[CustomTracks]\n custom_track_lev = a.lev \ncustom_track_vrm=\n"
                                          "custom_track_nav_uuid=12345678-9ABC-4def-8123-456789abcdef\n"
                                          "custom_track_nav_rev=12a\n[Video & QoL]\nskip_intro=1\ncustom_track_vrm=b.vrm\n";
    const ProgramEnd end = play.play({"VEK_DEV_EXIT_FRAME=5"});
    for (const char* const line : {"awaiting a seed descriptor", "  vrm \"\"", "  lev \"a.lev\"", "custom_track_nav_rev \"12a\" is not a positive whole number",
                                   "as 12345678-9ABC-4def-8123-456789abcdef revision 1"})
        EXPECT_TRUE(told(end, line)) << line << end.out << end.err;
}

TEST_F(CustomTracks, AnAlteredFileIsRefused) {
    const Track track = addTracks("packages").front();
    // Opening for both reading and writing keeps the contents; with out alone the file would be
    // emptied.
    std::fstream file(fileOf(track, "track.lev"), std::ios::in | std::ios::out | std::ios::binary);
    // One byte is replaced and the size stays the same, so a check of the length alone would not
    // notice.
    file.seekp(5000).put(77);
    // Closing writes the buffered byte to the file before the program reads it.
    file.close();
    const ProgramEnd end = race(track, {"VEK_DEV_EXIT_FRAME=300"});
    EXPECT_TRUE(told(end, "[VEK Dev] custom track " + track.pin + " refused")) << end.out;
    EXPECT_FALSE(told(end, "custom load of")) << end.out;
}

TEST_F(CustomTracks, AStateIsRefusedOnAnyOtherTrack) {
    const std::vector<Track> tracks = addTracks("packages");
    // The state is saved at frame 500, and 20 frames later the run ends. The later runs are new
    // starts of the program, so the state has to come from the folder.
    race(tracks[0], {"VEK_DEV_SAVE_STATE=500", "VEK_DEV_EXIT_FRAME=520"});
    const std::vector<std::string> load = {"VEK_DEV_LOAD_STATE=300", "VEK_DEV_EXIT_FRAME=320"};
    EXPECT_TRUE(told(race(tracks[0], load), "[VEK State] loaded quick state"));
    // The state must fit neither another custom track nor a track of the disc.
    const ProgramEnd other = race(tracks[1], load), disc = play.play({"VEK_DEV_RACE=6", "VEK_DEV_NO_PICTURES=1", load[0], load[1]});
    for (const ProgramEnd& end : {other, disc}) EXPECT_TRUE(told(end, "[VEK State] restore refused")) << end.out << end.err;
}
