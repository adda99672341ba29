// The page "Mods" of the real program, against the publisher's hosts on this machine.
#include "core/publisher_settings.h"
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"
#include "tests/support/publisher_peers.h"
#include "tracks/store/package_folder.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace fs = std::filesystem;
using nlohmann::json;

namespace {
class Mods : public testing::Test {
protected:
    Mods() {
        const std::string made = play / "made";
        play.runCommand({Places_Program("testdisc").string(), "--packages", made});
        for (const auto& folder : fs::directory_iterator(made)) {
            const PackageHolder package = PackageFolder_LoadVerified(folder.path().string(), folder.path().filename().string());
            const auto bytes = [&](const char* role) { return std::vector<u8>(package->file(role).begin(), package->file(role).end()); };
            PeerTrack track = {.id = int(tracks.size()) + 1, .name = package->manifest.title, .lev = bytes("lev"), .vrm = bytes("vrm"), .sca = SmallSca()};
            track.publish(peers);
            tracks.push_back(track);
        }
        publish();
        peers.allowAuthor(tracks[0].author);
        peers.putRegistry({{"schema_version", 1}, {"tracks", json::array()}});
        peers.put(std::string(Publisher::CataloguePath) + "index.json", json{{"schema_version", 1}, {"tracks", json::array()}}.dump());
        play.stage({{"hosts", peers.hosts()}});
    }
    void publish() {
        json rows = json::array();
        for (const PeerTrack& track : tracks) rows.push_back(track.row());
        peers.putCatalogue(rows);
    }
    std::size_t installed() const {
        const fs::path packages = play / "assets/tracks/packages";
        return fs::exists(packages) ? std::size_t(std::distance(fs::directory_iterator(packages), {})) : 0;
    }
    ProgramEnd run(const PadPresses& pad, std::vector<std::string> variables) const {
        variables.push_back(pad.variable());
        for (const char* name : {"VEK_DEV_SHOT_DIR", "VEK_DEV_SHOT_EVERY"})
            if (const char* value = std::getenv(name)) variables.push_back(std::string(name) + "=" + value);
        return play.play(variables);
    }

    const PlayFolder play;
    PublisherPeers peers;
    std::vector<PeerTrack> tracks;
};
}  // namespace

TEST_F(Mods, FromAnEmptyLibraryToARaceOnADownloadedTrack) {
    PadPresses pad = PadPresses().see("title").press("Z").see("modtracks").press("X").see("downloading").press("").see("modtracks").press("T T");
    pad.see("menu").press("DDX X X X X").see("racers").press("X").see("tracks").press(" R X");
    const ProgramEnd end = run(pad, {"VEK_DEV_MODS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_LAPS=1", "VEK_DEV_EXIT_AFTER_RACE=1"});
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_EQ(installed(), 1u);
    EXPECT_TRUE(end.said("custom load of") || end.complained("custom load of")) << end.out << end.err;
}
