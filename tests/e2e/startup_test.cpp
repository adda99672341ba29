// Starts the real program, and checks its messages and files.
#include "ap/link/room_link.h"
#include "tests/support/mounts.h"
#include "tests/support/play_folder.h"
#include "tests/support/test_disc.h"
#include "tests/support/wait.h"

#include <fstream>
#include <future>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <sys/mount.h>

namespace fs = std::filesystem;

// Starts the program with different arguments, folders and mounts, and checks its exit status, its
// messages and the files it leaves. Each test makes its own PlayFolder, so settings, logs and
// locks don't reach the next test. Some tests start the program several times in one folder,
// because a later start depends on what an earlier one wrote, such as the registration for room
// links. Others act as the surroundings of the program: a running copy that holds the lock, a
// desktop that opens links, a file dialog, or a full disk. This link serves as the request, and in
// the report test as a secret.
static const std::string Link = "vek-ap://connect?host=example.org&port=38281&slot=Me&room=R1";

TEST(Startup, Version) {
    const PlayFolder play;
    // Here -v stands where --disc would have its path, and it must still be read as the question
    // for the version.
    const ProgramEnd end = play.run({"--disc", "-v"});
    EXPECT_EQ(end.status, 0);
    // The whole output is compared, so the text must change along with the program's version, and
    // nothing else may be printed.
    EXPECT_EQ(end.out, "VEK Native 0.1.0-beta.7.1 (3707ad514669)\n");
}

TEST(Startup, ValidatesDiscs) {
    const PlayFolder play;
    fs::copy_file(TestDisc_Image(), play / "home/cut.bin");
    // Leaves 20 whole raw sectors of 2352 bytes, 47040 bytes in all, which is too short to contain
    // the boot id.
    fs::resize_file(play / "home/cut.bin", 20 * 2352);
    const struct {
        std::string image, reason;
    } refused[] = {
        {TestDisc_Image("cooked"), "not a raw MODE2/2352 PlayStation disc image (a cooked 2048-byte .iso does not work)"},
        {TestDisc_Image("pal"), "is the PAL (European) release; this port needs the North American (NTSC-U) release, boot id SCUS_908.17"},
        {TestDisc_Image("japan"), "is the NTSC-J (Japanese) release"},
        {play / "home/cut.bin", "no PlayStation boot id (SYSTEM.CNF) found on the disc"},
        {"/nowhere.bin", "cannot open file"},
    };
    std::vector<std::future<ProgramEnd>> ends;
    // The runs go side by side to save time. The futures are declared after the table, and a
    // future from std::async waits when it is destroyed, so the lambdas can refer to the table's
    // entries.
    for (const auto& disc : refused) ends.push_back(std::async(std::launch::async, [&] { return play.run({"--validate-disc", "--disc", disc.image}); }));
    auto good = std::async(std::launch::async, [&] { return play.run({"--validate-disc", "--disc", TestDisc_Image()}); });
    EXPECT_TRUE(play.run({"--validate-disc"}).complained("no .bin image lies in "));
    for (const auto& disc : refused) {
        // The distance from the start of the array is the entry's index, which is also the index
        // of its future.
        const ProgramEnd end = ends[static_cast<std::size_t>(&disc - refused)].get();
        EXPECT_EQ(end.status, 1) << disc.image;
        EXPECT_TRUE(end.complained("disc candidate rejected: ") && end.complained(disc.reason)) << disc.image << '\n' << end.err;
        EXPECT_TRUE(end.out.ends_with("[VEK Native] disc validation failed\n")) << end.out;
    }
    const ProgramEnd end = good.get();
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(end.said("[VEK Native] disc validation passed (explicit): ")) << end.out;
    EXPECT_FALSE(end.said("cut off")) << end.out;
    EXPECT_FALSE(fs::exists(play / "vek-ap-link"));  // --validate-disc doesn't create this folder, which belongs to the running game

    fs::copy_file(TestDisc_Image(), play / "home/cut.bin", fs::copy_options::overwrite_existing);
    // Half of the image still has the boot id, so the disc is recognised and the message is about
    // its length. The file can be replaced here because the earlier run that read it has been
    // waited for.
    fs::resize_file(play / "home/cut.bin", fs::file_size(TestDisc_Image()) / 2);
    EXPECT_TRUE(play.run({"--validate-disc", "--disc", play / "home/cut.bin"}).said("is not whole"));
}

TEST(Startup, OneCopyIsTheGame) {
    const PlayFolder play;
    StoreDir running{play / "vek-ap-link", {}, {}};
    // The folder must exist before the lock file can be opened in it.
    fs::create_directory(running.path);
    ASSERT_EQ(LockFile_OpenPrimary(running), PlatLock::Held);  // the test holds the lock of the first running copy
    const ProgramEnd second = play.run({Link});
    EXPECT_EQ(second.status, 0);
    EXPECT_TRUE(second.said("[VEK-AP] request handed to the running client\n")) << second.out << second.err;
    RoomLinkRequest taken;
    // The test takes the request from the folder as the running copy would, which proves that the
    // second copy really left it there and didn't just print the message.
    ASSERT_EQ(LinkStore_TakeRequest(running, taken, Plat_WallMs()), LinkStoreStatus::Received);
    EXPECT_STREQ(taken.request.slot, "Me");
    // A bad link is refused, yet the exit status stays 0, and the copy ends because another one
    // runs.
    const ProgramEnd third = play.run({"connect", "nonsense"});
    EXPECT_EQ(third.status, 0);
    EXPECT_TRUE(third.said("launch request rejected: unexpected scheme\n") && third.said("VEK-AP is already running from this folder; exiting\n")) << third.out;
}

// Two copies with shared memory cards could overwrite each other's saves.
TEST(Startup, OneCopyUsesTheMemoryCards) {
    const PlayFolder first, second;
    // Both folders get a link to one directory, which may be created afterwards. The copies lie in
    // different folders, so the lock of the folder can't stop the second; only one for the memory
    // cards can.
    for (const PlayFolder* const folder : {&first, &second}) fs::create_directory_symlink(first / "home/memcards", *folder / "memcards");
    fs::create_directory(first / "home/memcards");
    const std::vector<std::string> fewFrames = {"VEK_DEV_EXIT_FRAME=2"};
    ProgramEnd refused;
    first.playUntil(
        [&] {
            // The log file is the sign that the first copy is up. The second is started inside
            // this condition, so the first is certainly still running at that moment.
            if (!fs::exists(first / "vek-ap.log")) return false;
            refused = second.play(fewFrames);
            return true;
        },
        {});
    EXPECT_TRUE(refused.said("[VEK-AP] VEK-AP is already running with the same memory cards; exiting\n")) << refused.out;
    // The same start succeeds now, so the refusal ended with the first copy and left nothing
    // behind that blocks the cards.
    EXPECT_TRUE(second.play(fewFrames).said("LOG CLOSED")) << "the first copy has ended";
}

TEST(Startup, ALinkOnTheDesktopStartsTheGame) {
    const PlayFolder play;
    const std::vector<std::string> fewFrames = {"VEK_DEV_EXIT_FRAME=2", "VEK_DEV_FAST=1"};
    // This normal start registers the program for room links. The script below needs the desktop
    // file that it writes.
    const ProgramEnd first = play.run({"--disc", TestDisc_Image(), "--perf"}, fewFrames);
    ASSERT_EQ(first.status, 0) << first.out << first.err;
    EXPECT_TRUE(first.said("---- LOG CLOSED ----\n")) << first.out;
    EXPECT_TRUE(play.read("debug/perf/perf-latest/summary.txt").starts_with("frames="));
    EXPECT_NE(play.read("vek-ap.log").find("[AP LINK] room links at launch: ok (this client)\n"), std::string::npos);

    // Like a desktop, this script opens a room link with the registered command.
    play.addProgram("xdg-open", "link=$1\neval \"$(sed -n 's/^Exec=//p' \"$HOME/.local/share/applications/vek-ap.desktop\" | sed 's|%u|\"$link\"|')\"");
    ASSERT_NE(play.read("home/.config/mimeapps.list").find("x-scheme-handler/vek-ap=vek-ap.desktop"), std::string::npos);
    fs::rename(play / "support-bundle.sh", play / "notes");
    // The script's name now leads to another file. The next start has to put a real file there
    // instead of writing through the link.
    fs::create_symlink("notes", play / "support-bundle.sh");
    const ProgramEnd linked = play.runCommand({"xdg-open", Link}, fewFrames);
    EXPECT_FALSE(fs::is_symlink(play / "support-bundle.sh")) << "what the link leads to could change later";
    EXPECT_TRUE(linked.said("[VEK-AP] launch request accepted\n[VEK Native] Starting...\n")) << linked.out << linked.err;

    fs::rename(play.program(), play / "moved");
    // Without the old log, the message found below can only come from the moved program.
    fs::remove(play / "vek-ap.log");
    play.runCommand({play / "moved", "--disc", TestDisc_Image()}, fewFrames);
    EXPECT_NE(play.read("vek-ap.log").find("[AP LINK] room links at launch: ok (this client)\n"), std::string::npos) << "what was moved left them behind";
}

TEST(Startup, WhatAReportNeedsIsPackedWithoutSecrets) {
    const PlayFolder play;
    // The slot name contains a space, and the last section isn't one of the game's own. Their
    // values must stay out of the report, while a harmless setting such as vol_fx is kept.
    std::ofstream(play / "config.ini") << "[Connection]\nuri = wss://ap.example.org:38281\nslot = Anna Lee\npassword = hunter2\n\n"
                                       << "[Video & QoL]\nskip_intro=1\n[Audio]\nvol_fx = 77\n[Other program]\ntoken = key4711\n";
    // A script of this name already exists. The report below can only be made if the program
    // replaces it with its own.
    std::ofstream(play / "support-bundle.sh") << "echo \"a stranger's script\"\n";
    std::ofstream(play / "vek-ap-link") << "no folder";
    for (const char* const name : {"vek-ap.log", "tracks.log"}) {
        std::ofstream(play / "home/key") << "private\n";
        // The log names are further names of a private file. If the program appended to them or
        // the report packed them, "private" would show up in it.
        fs::create_hard_link(play / "home/key", play / name);
    }
    const ProgramEnd first = play.run({"--disc", TestDisc_Image()}, {"VEK_DEV_FAST=1", "VEK_DEV_EXIT_FRAME=40"});
    EXPECT_TRUE(first.complained("run support-bundle")) << first.err;
    // Added after the run, so the program's own lines stay in front. The lines hide the secrets in
    // different forms: after uri=, in upper case, in the middle of a sentence and inside a link.
    std::ofstream(play / "vek-ap.log", std::ios::app) << "[AP NET] reconnect uri=10.1.2.3:4000 slot=Bob:sekret9\n[AP NET] cannot reach AP.example.org\n"
                                                      << "[AP] Anna Lee at other.host.net:5555, " << Link << " with sekret9\n[AP] the last line\n";
    std::ofstream(play / "vek-ap-crash.txt") << "==== CRASH ====\n";
    std::ofstream(play / "memcards/slot0/SAVE") << "progress";
    for (const char* const name : {"vek-ap-tls-rooms.txt", "controls.ini"}) {  // the report must leave out symbolic links, which could lead to any file
        fs::remove(play / name);
        fs::create_symlink("/dev/zero", play / name);
    }
    for (const char* const name : {"vek-ap.log", "vek-ap-crash.txt", "config.ini"})
        fs::create_hard_link(play / name, play / ("home/snapshot-" + std::string(name)));
    const ProgramEnd packed = play.runCommand({play / "support-bundle.sh"});
    EXPECT_EQ(packed.status, 0) << packed.err;
    // Writes the contents of all packed files to one text, so a single search covers the whole
    // report. The shell gets the folder as $0 and expands the star itself.
    const std::string all = play.runCommand({"/bin/sh", "-c", "cat \"$0\"/support-bundle-*.tar.gz | tar -xzO", play / "."}).out;
    for (const char* const kept : {"client run start", "the last line", "==== CRASH ====", "vol_fx = 77", "[VEK Native] Version"})
        EXPECT_NE(all.find(kept), all.npos) << kept << '\n' << all;
    // Parts of words also find what is only half removed: "host.net" finds a host that lost its
    // first part, and "Anna" a name that was cut at the space.
    for (const char* const secret :
         {"xample.org", "38281", "Anna", "hunter2", "10.1.2.3", "sekret9", "host.net", "vek-ap://", "progress", "key4711", "private"})
        EXPECT_EQ(all.find(secret), all.npos) << secret << '\n' << all;
}

TEST(Startup, ThroughSteam) {
    const PlayFolder play;
    play.addProgram("xdg-open", "echo \"$1\" > \"$HOME/opened\"");
    // The number in SteamGameId is remembered in the folder. The later starts don't have the
    // variable and must use what was recorded.
    EXPECT_TRUE(play.run({}, {"SteamGameId=4711"}).said("[VEK-AP] room links: Steam route recorded\n"));
    EXPECT_FALSE(play.run({Link}).said("through Steam")) << "the folder was copied to a computer without it";
    // This folder is the only thing that changes between the two starts with the link, so it
    // decides whether Steam is used.
    fs::create_directory(play / "home/.steam");
    const ProgramEnd end = play.run({Link});
    EXPECT_EQ(end.status, 0);
    EXPECT_TRUE(end.said("[VEK-AP] room link: starting the game through Steam\n")) << end.out;
    Wait_Until([&] { return !play.read("home/opened").empty(); });  // the script that replaces xdg-open runs in the background
    EXPECT_EQ(play.read("home/opened"), "steam://rungameid/4711\n");
    // The address for Steam holds just the game's number. The link itself waits in this file for
    // the copy that Steam starts.
    EXPECT_TRUE(fs::exists(play / "vek-ap-link/pending.req"));
}

TEST(Startup, AReadOnlyFolderIsToldAndStopsNothing) {
    const PlayFolder play;
    const std::string folder = fs::path(play.program()).parent_path();
    fs::create_directory(play / "vek-ap-link");
    const TestMount held = TestMount::unmovable(folder);
    // Mounting needs rights that some machines don't give, so the test is skipped there instead of
    // failing.
    if (!held) GTEST_SKIP() << "nothing can be mounted here";
    const TestMount home = TestMount::unmovable(play / "home");  // keeps the home folder writable when the game's folder becomes read-only
    ASSERT_TRUE(home);
    // With MS_BIND, the remount makes only this mount read-only and leaves the file system below
    // it as it is. The folder must have been mounted on itself before, or there would be no mount
    // of its own to change.
    ASSERT_EQ(mount(nullptr, folder.c_str(), nullptr, MS_REMOUNT | MS_BIND | MS_RDONLY, nullptr), 0);
    const ProgramEnd end = play.run({"--disc", TestDisc_Image()}, {"VEK_DEV_EXIT_FRAME=2", "VEK_DEV_FAST=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_TRUE(
        end.complained("[VEK Native] The game folder can't be written to (Read-only file system): settings, progress and logs will not be kept: " + folder))
        << end.err;
}

// On a full disk, a graphics driver that can't write its shader cache could end the program.
TEST(Startup, AFullDiskStopsNothing) {
    const PlayFolder play;
    fs::create_directory(play / "cache");
    // A cache of 16 KB is full almost at once, so writing to it fails while the program draws its
    // 30 frames.
    const TestMount disk = TestMount::smallDisk(play / "cache", "size=16k");
    if (!disk) GTEST_SKIP() << "nothing can be mounted here";
    const ProgramEnd end = play.play({"XDG_CACHE_HOME=" + (play / "cache"), "VEK_DEV_EXIT_FRAME=30"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
}

TEST(Startup, ThePlayerPicksHisDisc) {
    const PlayFolder play;
    // Answers the question for the version, and any other call with the path of the image, like a
    // dialog in which the player picks that file.
    play.addProgram("zenity", "[ \"$1\" = --version ] && echo 4.0 || echo '" + TestDisc_Image().string() + "'");
    const ProgramEnd end = play.run({}, {"VEK_DEV_HIDDEN=", "VEK_DEV_EXIT_FRAME=2", "VEK_DEV_FAST=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    // The choice is written down with a line break, so the next start can find the disc again.
    EXPECT_EQ(play.read("disc-path.txt"), TestDisc_Image().string() + '\n') << end.out << end.err;
}

TEST(Startup, TheProgramPlaysOnAStageOfTheTests) {
    const PlayFolder play;
    // Names ending in .invalid are reserved and never resolve, so this host can't be reached by
    // accident. In nlohmann's lists, the extra braces around serviceTrackId make "files" an array
    // with one object, while "titles" becomes an object.
    play.stage({{"hosts", {{"raw.files.invalid", {{"port", 1}, {"authority", "none"}}}}},
                {"known", {{"titles", {{"a-track", "A Track"}}}, {"files", {{{"serviceTrackId", 5}}}}}}});
    const ProgramEnd end = play.play({"VEK_DEV_EXIT_FRAME=2"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
}
