// "Play Solo" in the real program.
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <thread>

namespace fs = std::filesystem;

namespace {
// Plays through the solo menus with scripted pad input, then checks the exit status, the error
// output, the save slots and the files below solo/. A test chains see(), which names a scene, and
// press(), which names the buttons for it, usually from openSolo() over makeSeed() into the game,
// and hands the script to run(). The fixture's folder stays the same within a test, so a second
// run() continues with the seeds and saves of the first. The button strings follow the layout of
// the menus: a moved entry breaks them.
class PlaySolo : public testing::Test {
protected:
    PlayFolder play;

    // Everything the program looks for at its start must be in the folder before run(). The intro
    // and the hints are switched off because the scripts have no presses for them.
    PlaySolo() {
        fs::create_directory(play / "solo-runtime");
        fs::copy_file(Places_Source("tests/solo/runtime/vek_solo.py"), play / "solo-runtime/vek_solo.py");
        std::ofstream(play / "vek.apworld") << "world";
        std::ofstream(play / "config.ini") << "[Video & QoL]\nskip_intro=1\nfps60=0\n[Archipelago]\nskip_hints=1\n";
    }
    // The script also sets the length of the run, since the program ends after the last press. The
    // last argument reaches the test runtime through VEK_TEST_RUNTIME, and "list:crash" makes its
    // list job fail. Python is expected at a fixed path.
    ProgramEnd run(const PadPresses& pad, const std::string& misbehaviour = "") {
        return play.play({pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_SHOT_EVERY=100000", "VEK_SOLO_PYTHON=/usr/bin/python3",
                          "VEK_TEST_ROOM=" + Places_Program("vek_room").string(), "VEK_TEST_RUNTIME=" + misbehaviour});
    }
    // Stops after choosing the entry in the menu. The caller has to wait for the solo scene
    // itself, as makeSeed() does first.
    static PadPresses openSolo() {
        PadPresses pad;
        return pad.see("title").press("Z").see("menu").press("UUX");
    }
    // Goes from the list of seeds to the new seed's page.
    static void makeSeed(PadPresses& pad, const std::string& toNewSeed, const std::string& inReview) {
        // The first string moves from the selected entry to the one for a new seed: it is empty
        // while there are no seeds, and "DD" once one exists. The last string holds the presses on
        // the review page, such as "DR DDX" for two players.
        pad.see("solo").press(toNewSeed + "X X").see("solo").press("DDX").see("solo").press("DDX " + inReview);
        pad.see("solo").press("").see("solo");
    }
    // The index in this array is the save slot. A missing or broken file throws, which fails the
    // test.
    nlohmann::json rooms() const { return nlohmann::json::parse(play.read("memcards/slot0/BASCUS-90817-SLOTS.ap.json"))["slots"]; }
    // Counts the entries of the folder, one for each room. It throws when the folder doesn't
    // exist, so a seed must have been made before.
    std::size_t roomCount() const { return std::size_t(std::distance(fs::directory_iterator(play / "solo/rooms"), {})); }
};
}  // namespace

TEST_F(PlaySolo, FromTheTitleToADrivingKart) {
    PadPresses pad = openSolo();
    makeSeed(pad, "", "DDDX");
    pad.press("X X X").see("racers").press("X").see("name").press("XZRX").see("scene").press("X").see("hub").press("XXXXXXXX");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.out;
    EXPECT_TRUE(end.complained("connected to the solo room")) << end.err;
    EXPECT_EQ(rooms()[0]["kind"], "solo");

    PadPresses again;  // loads the adventure, then deletes it together with its seed
    again.see("title").press("Z").see("menu").press("X").see("saves").press("X").see("room").press("X").see("hub");
    again.press("       Z").see("pause").press("UX DX").see("menu").press("X").see("saves").press("SX");
    // News can turn up at a moment the script can't know, so whenever() answers them beside the
    // fixed order of the other steps.
    again.see("news").press("").see("saves").press("T").whenever("news", 'X');
    const ProgramEnd continued = run(again);
    EXPECT_EQ(continued.status, 0) << continued.out;
    EXPECT_TRUE(continued.complained("connected to the solo room")) << continued.err;
    // The folder of rooms is still there but empty: deleting the adventure took the room with it.
    EXPECT_EQ(roomCount(), 0u) << continued.err;
}

// Kills the server after each start until the game gives up. At the game's next start, the room must get what was won.
TEST_F(PlaySolo, WhatIsWonWithoutTheServerReachesTheRoomOnce) {
    PadPresses pad = openSolo();
    makeSeed(pad, "", "DDDX");
    pad.press("X X X").see("racers").press("X").see("name").press("XZRX").see("scene").press("X").see("hub").press("XXXXXXXX");
    // Stops the test on failure, because the steps below need the room's folder and the saved
    // adventure.
    ASSERT_EQ(run(pad).status, 0);
    // The room's name is known only after its creation. With a single room, the first entry is the
    // right one.
    const std::string room = "solo/rooms/" + fs::directory_iterator(play / "solo/rooms")->path().filename().string() + '/';
    const auto toTheHub = [] {
        PadPresses way;
        return way.see("title").press("Z").see("menu").press("X").see("saves").press("X").see("room").press("X").see("hub");
    };
    const auto won = [&] { return nlohmann::json::parse(play.read(room + "state.json"))["slots"][0]["checked"].size(); };

    PadPresses race = toTheHub();  // wins a race that is started from the tracker
    race.press("       Z").see("pause").press("  S    X  X").see("results").press(std::string(20, ' ') + "X").see("hub").press("Z").whenever("scene", 'X');
    // Remembers the length of the log at this point and searches only behind it. Otherwise the
    // first run, which also went to the hub, could satisfy the conditions below.
    const auto hasLogged = [&, before = play.read("vek-ap.log").size()](const char* text) {
        return play.read("vek-ap.log").find(text, before) != std::string::npos;
    };
    // Runs beside the game and looks every 50 ms. It uses local variables by reference, and as it
    // is declared after them, it is also joined before they are destroyed.
    std::jthread killer([&](const std::stop_token& isOver) {
        for (int last = 0; !isOver.stop_requested();) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            const int server = std::atoi(play.read(room + "session.lock").c_str());
            // An empty or missing number reads as 0, and kill(0) would hit the test's own process
            // group, so only numbers above 1 count. Remembering the last one avoids a second
            // signal to the same server. Nothing is killed before the game has gone from level 39
            // to the hub, 26.
            if (server > 1 && server != last && hasLogged("levelID 39 -> 26")) kill(last = server, SIGKILL);
        }
    });
    // Both must have happened: the game has given up on the server, and it is back in the hub from
    // the race in level 3. There is no exit after the pad here; the condition ends the run.
    play.playUntil([&] { return hasLogged("what is won waits for the room") && hasLogged("levelID 3 -> 26"); },
                   {race.variable(), "VEK_DEV_NO_PICTURES=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=40", "VEK_SOLO_PYTHON=/usr/bin/python3",
                    "VEK_TEST_ROOM=" + Places_Program("vek_room").string()});
    // Assigning an empty thread asks the old one to stop and joins it. The next run's server would
    // be killed as well without this.
    killer = {};
    EXPECT_EQ(won(), 0u);
    PadPresses next = toTheHub();
    EXPECT_EQ(run(next.press("XXXXXXXX")).status, 0);
    // One check, sent by a run that raced nothing: the win was kept by the game in the meantime.
    EXPECT_EQ(won(), 1u) << play.read("vek-ap.log");
}

TEST_F(PlaySolo, AnInstalledTrackGetsAPadOfItsOwn) {
    // The package has to be installed before the program starts, so that the menus can offer its
    // tracks.
    play.runCommand({Places_Program("testdisc").string(), "--packages", play / "assets/tracks/packages"});
    PadPresses pad = openSolo();
    pad.see("solo").press("X X").see("solo").press("DDX").see("solo").press("DXXDDRX");  // gives one track its own pad, and chooses the laps of another
    pad.see("solo").press("DDX DDDX").see("solo").press("X X X").see("racers").press("X").see("name").press("XZRX").see("scene").press("X");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.out;
    EXPECT_TRUE(end.complained("connected to the solo room")) << end.err;
    EXPECT_NE(play.read("vek-ap.log").find("the seed's tracks: 1 of 1 ready"), std::string::npos) << play.read("vek-ap.log");
    const nlohmann::json laps = nlohmann::json::parse(play.read("solo/tracks/barley-brow__1.0.0.json"))["laps"];
    // The chosen laps are kept in a file of the track itself.
    EXPECT_EQ(laps, 4);
}

TEST_F(PlaySolo, ASeedIsStoppedStartedAgainAndDeleted) {
    PadPresses pad = openSolo();
    makeSeed(pad, "", "DDDX");
    pad.press("X X X").see("racers").press("T").see("menu").press("UUX");
    pad.see("solo").press("X").see("solo").press("X").see("racers").press("T").see("menu").press("UUX");  // stops the seed and starts it again
    // The first seed is now in the list, so the entry for a new one lies two steps down.
    makeSeed(pad, "DD", "DDDX");
    pad.press("DXX").see("solo").press(" ");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.out;
    const std::size_t first = end.err.find("connected to the solo room");
    // The search goes on one character behind the first hit. If there was none, npos + 1 wraps to
    // 0, the whole text is searched again, and the check still fails.
    EXPECT_NE(end.err.find("connected to the solo room", first + 1), end.err.npos) << end.err;
    EXPECT_TRUE(end.complained("deleted solo room"));
    // Two seeds were made and one was deleted.
    EXPECT_EQ(roomCount(), 1u);
}

TEST_F(PlaySolo, TwoPlayersHaveSavesOfTheirOwn) {
    PadPresses pad = openSolo();
    makeSeed(pad, "", "DR DDX");
    pad.press("X XX DXX").see("racers").press("T");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.out;
    // One seed with two players fills two save slots, each with the name of its own player.
    EXPECT_EQ(rooms()[0]["ap_slot"], "Player");
    EXPECT_EQ(rooms()[1]["ap_slot"], "Player 2");
    EXPECT_TRUE(end.complained("connected to the solo room")) << end.err;
}

TEST_F(PlaySolo, WhatGoesWrongIsSaidAndTheGameGoesOn) {
    PadPresses pad = openSolo();
    // The presses after the failed job leave the solo scene and move in the menu, so the run can
    // only end well if the menus still react.
    pad.see("solo").press("XT").see("menu").press("U");
    const ProgramEnd end = run(pad, "list:crash");
    EXPECT_EQ(end.status, 0) << end.out;
    EXPECT_TRUE(end.complained("job failed (internal)")) << end.err;
}

TEST_F(PlaySolo, FilesFromElsewhereAreImported) {
    const nlohmann::json room = {{"room_id", "0123456789abcdef"}, {"seed_name", "theirs"},    {"random", 7},       {"preset", ""},
                                 {"created", "2027-01-01"},       {"world_version", "1.3.0"}, {"players", {"Ann"}}};
    std::ofstream(play / "home/their.archipelago") << room;
    std::ofstream(play / "home/own.yaml") << "name: Bob\nVelocity Edge Karts: {race_laps: 2}\n";
    // The program's file dialogs end up in this script. The pattern for the version comes first,
    // then the one for room files, and the last takes what is left, so it must stay last.
    play.addProgram("zenity", "case \"$*\" in --version) echo 4.0;; *archipelago*) echo \"$HOME/their.archipelago\";; *) echo \"$HOME/own.yaml\";; esac");
    // Writes down the address instead of opening it, for the check at the end.
    play.addProgram("xdg-open", "echo \"$1\" > \"$HOME/opened\"");
    PadPresses pad = openSolo();
    pad.see("solo").press("DX").see("solo").press("").see("solo").press("T DDDX");  // imports a room file and a YAML file
    pad.see("solo").press("").see("solo").press("DDDDX DD");
    const ProgramEnd end = run(pad);
    EXPECT_EQ(end.status, 0) << end.out;
    // The folder of an imported room is named after the room_id in the file, not after the file.
    EXPECT_TRUE(fs::exists(play / "solo/rooms/0123456789abcdef/room.json"));
    EXPECT_TRUE(fs::exists(play / "solo/yamls/own.yaml"));
    EXPECT_NE(play.read("home/opened").find("options"), std::string::npos);
}
