// The page "Mods" and the custom tracks of a seed in the real program.
#include "core/publisher_settings.h"
#include "tests/ap/contract/seed_files.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/made_tracks.h"
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;
using nlohmann::json;

namespace {
// Runs the program against simulated hosts that offer three prepared tracks, and counts the
// packages that end up in the play folder. The base fixture publishes the tracks and stages the
// hosts' addresses, for tests of the page "Mods" itself. The derived one adds a room whose seed
// needs those same three tracks, and its join() starts the program with a server for that room.
// Success shows in the exit status, the number of installed packages and the lines of vek-ap.log.
class Mods : public testing::Test {
protected:
    Mods() {
        for (int i = 0; i < 3; ++i) {
            tracks.push_back(MadeTrack_AtTheService(i));
            // The track's own files go to the hosts before publish() lists the track in the
            // catalogue.
            tracks.back().publish(peers);
        }
        publish();
        peers.allowAuthor(tracks[0].author);
        // The registry starts without tracks. The fixture for seeds replaces it later with one
        // that lists them.
        peers.putRegistry({{"schema_version", 1}, {"tracks", json::array()}});
        peers.put(std::string(Publisher::CataloguePath) + "index.json", json{{"schema_version", 1}, {"tracks", json::array()}}.dump());
        play.stage({{"hosts", peers.hosts()}});
    }
    // Builds the whole catalogue anew from the member tracks, so a change to them reaches the
    // hosts only through another call.
    void publish() {
        json rows = json::array();
        for (const PeerTrack& track : tracks) rows.push_back(track.row());
        peers.putCatalogue(rows);
    }
    std::size_t installed() const {
        const fs::path packages = play / "assets/tracks/packages";
        // The packages folder doesn't exist before the first installation, and iterating over a
        // missing folder would throw, so that case counts as 0.
        return fs::exists(packages) ? std::size_t(std::distance(fs::directory_iterator(packages), {})) : 0;
    }
    ProgramEnd run(const PadPresses& pad, std::vector<std::string> variables) const {
        variables.push_back(pad.variable());
        return play.play(variables);
    }

    const PlayFolder play;
    PublisherPeers peers;
    std::vector<PeerTrack> tracks;
};

// A joined room needs three tracks that are not installed.
class ModsOfASeed : public Mods {
protected:
    ModsOfASeed() {
        made = seed::Make({.tracks = 0, .customTracks = 3});
        // Ties each custom track of the seed to the files of the prepared track with the same
        // index, which are also the ones on offer. This has to happen before the seed is seated in
        // the room.
        for (int i = 0; i < 3; ++i) seed::UseFiles(made, i, MadeTracks()[std::size_t(i)]->report);
        seed::Seat(room, made, seed::Place(made));
        // Runs after the constructor of Mods and therefore takes the place of the empty registry
        // put there.
        peers.putRegistry(MadeTracks_Registry(tracks));
        peers.putConsent(MadeTracks_Consent(tracks));
    }
    // The server lives only during this call, so each call stages the address of its own server
    // before the program starts. The room outlives it and keeps its state for the next call.
    ProgramEnd join(const PadPresses& pad, std::vector<std::string> variables = {}) {
        ScriptedServer server(room);
        play.stage({{"hosts", peers.hosts()}, {"room", {{"address", server.address()}, {"player", "Player"}}}});
        variables.push_back("VEK_DEV_EXIT_AFTER_PAD=1");
        return run(pad, variables);
    }
    seed::Made made;
    ScriptedRoom room;
};
}  // namespace

TEST_F(Mods, FromAnEmptyLibraryToARaceOnADownloadedTrack) {
    // The empty press only waits until the download is shown, and the script goes on when the list
    // is back.
    PadPresses pad = PadPresses().see("title").press("Z").see("modtracks").press("X").see("downloading").press("").see("modtracks").press("T T");
    pad.see("menu").press("DDX X X X X").see("racers").press("X").see("tracks").press(" R X");
    const ProgramEnd end = run(pad, {"VEK_DEV_MODS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_LAPS=1", "VEK_DEV_EXIT_AFTER_RACE=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_EQ(installed(), 1u);
    // The message counts on either stream, as the test is about the load and not about where it is
    // logged.
    EXPECT_TRUE(end.said("custom load of") || end.complained("custom load of")) << end.out << end.err;
}

TEST_F(Mods, ANewListEndsTheSearchInTheVersionsOfTheOldOne) {
    // The new list may arrive at any time, so there are more presses of T than needed.
    PadPresses pad = PadPresses().see("title").press("Z").see("modtracks").press("2SV.T T T T T").see("menu").press("D");
    // Only the exit status is checked: the script must get back to the main menu whenever the new
    // list arrives.
    const ProgramEnd end = run(pad, {"VEK_DEV_MODS=1", "VEK_DEV_EXIT_AFTER_PAD=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
}

TEST_F(ModsOfASeed, AreOfferedOnceAndDownloaded) {
    // Declines the offer with T, after which nothing may be installed.
    const ProgramEnd later = join(PadPresses().see("title").press("Z").see("download").press("  T").see("menu").press(" "));
    EXPECT_EQ(later.status, 0) << later.out << later.err;
    EXPECT_EQ(installed(), 0u);
    // The same folder is used again, and the offer must come back although it was declined in the
    // run before.
    const ProgramEnd now = join(PadPresses().see("title").press("Z").see("download").press("  X").see("downloaded").press("  X").see("menu").press(" "));
    EXPECT_EQ(now.status, 0) << now.out << now.err;
    EXPECT_EQ(installed(), 3u);
    EXPECT_NE(play.read("vek-ap.log").find("Installed 3. Files verified. Ready: 3 / 3."), std::string::npos) << play.read("vek-ap.log");
}

TEST_F(ModsOfASeed, ComeFromTheInboxBeforeAnybodyAsks) {
    fs::create_directories(play / "assets/tracks/inbox");
    // Puts finished packages of all three tracks into the inbox. The script then expects the menu
    // right after the title, without an offer to download.
    for (const PackageHolder& track : MadeTracks()) PackageStore_PublishVerified(*track, play / "assets/tracks/inbox");
    PadPresses pad = PadPresses().see("title").press("Z").see("menu").press(" ");
    // Waits for jobs. A wait needs a press behind it, and L does nothing in the menu.
    for (int job = 0; job < 10; ++job) pad.press(". L");
    const ProgramEnd end = join(pad.see("menu").press(" D"));
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_EQ(installed(), 3u);
    EXPECT_NE(play.read("vek-ap.log").find("the seed's tracks: 3 of 3 ready"), std::string::npos) << play.read("vek-ap.log");
}

TEST_F(ModsOfASeed, MayLieWhereTheSettingsSay) {
    const auto write = [&](const char* name, const std::vector<u8>& data) {
        // Binary mode keeps the bytes as they are, since a text stream may change line ends on
        // some platforms.
        std::ofstream(play / name, std::ios::binary).write(reinterpret_cast<const char*>(data.data()), std::streamsize(data.size()));
    };
    write("own.lev", tracks[1].lev);
    write("own.vrm", tracks[1].vrm);
    // Names the files of the second prepared track alone. The offer for the rest is declined
    // below, so 1 of 3 tracks is ready.
    std::ofstream(play / "config.ini") << "[CustomTracks]\ncustom_track_lev=own.lev\ncustom_track_vrm=own.vrm\n[Video & QoL]\nskip_intro=1\n";
    const ProgramEnd end = join(PadPresses().see("title").press("Z").see("download").press("  T").see("menu").press(" "));
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_NE(play.read("vek-ap.log").find("the seed's tracks: 1 of 3 ready"), std::string::npos) << play.read("vek-ap.log");
}

TEST_F(ModsOfASeed, AreLookedForAgain) {
    // Declines the offer first, so that the tracks are still missing when the page of the seed is
    // opened.
    const PadPresses later = PadPresses().see("title").press("Z").see("download").press("  T");
    // Works on a copy, because see() and press() add to the object they are called on and this
    // script is const.
    const ProgramEnd end = join(PadPresses(later).see("menu").press("UUUX").see("modseed").press("2   D2   T").see("menu").press(" "));
    EXPECT_EQ(end.status, 0) << end.out << end.err;
}
