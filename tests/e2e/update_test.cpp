// The real program offers and installs a newer release.
#include "core/publisher_settings.h"
#include "tests/support/https_peer.h"
#include "tests/support/pad_presses.h"
#include "tests/support/play_folder.h"
#include "tests/support/wait.h"
#include "tests/updater/release_maker.h"
#include "updater/update_files.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace {
// The members are built in the order of their declaration, and each needs earlier ones: the
// manifest describes the archive, the signature covers the manifest, and the peer serves all
// three. The peer reads archive and signature at each request, so a test can change them between
// two runs.
class UpdateFromTheTitle : public testing::Test {
protected:
    // Writes a file next to itself, which proves that the installed program was really started.
    const std::string newProgram = "#!/bin/sh\necho started > \"$(dirname \"$0\")/started\"\n";
    std::string archive = Make_Gzip(Make_Tar({{"zantro-v9.0.0/vek_native_ap", newProgram, '0', 0755}}));
    const std::string manifest = Make_Manifest("v9.0.0", archive);
    std::string signature = SigningKey().signatureFile(manifest);
    HttpsPeer peer{"*.releases.invalid", [this](const std::string& request, const HttpsPeer::Send& send) { return answer(request, send); }};
    PlayFolder play;

    UpdateFromTheTitle() {
        nlohmann::json hosts;
        // Leads all three release hosts to the local peer and names the authority file that goes
        // with it.
        for (const std::string_view host : {Publisher::ReleaseApiHost, Publisher::ReleaseWebHost, Publisher::ReleaseAssetHosts[0]})
            hosts[std::string(host)] = {{"port", peer.port()}, {"authority", peer.authorityFile()}};
        play.stage({{"hosts", hosts}});
    }
    // Plays the release hosts. Returns false for a path it does not serve.
    bool answer(const std::string& request, const HttpsPeer::Send& send) const {
        // Cuts the path out of the request line after the four characters of "GET ". In "GET
        // /archive HTTP/1.1" the next space is at 12, which leaves 12 - 4 = 8 characters,
        // "/archive".
        const std::string path = request.substr(4, request.find(' ', 4) - 4);
        if (path.find("/releases/latest") != path.npos) return send(HttpsPeer::ok(Make_LatestAnswer("v9.0.0")));
        if (path.ends_with("manifest.json")) return send(HttpsPeer::ok(manifest));
        if (path.ends_with(".minisig")) return send(HttpsPeer::ok(signature));
        // An emptied archive falls through to the `return false` below, so the download fails
        // after its redirect although the release is still offered.
        if (path == "/archive" && !archive.empty()) return send(HttpsPeer::ok(archive));
        if (!path.ends_with(UpdateFiles_ArchiveName("v9.0.0", ThisUpdatePlatform))) return false;
        // The archive's own address only redirects to the asset host, so the program has to follow
        // a redirect to get it.
        return send("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: https://" + std::string(Publisher::ReleaseAssetHosts[0]) + "/archive\r\n\r\n");
    }
    ProgramEnd run(const std::string& presses) {
        PadPresses pad;
        pad.see("title").press("Z").see("menu").press(" ").see("update").press(presses);
        return play.play({pad.variable(), "VEK_DEV_EXIT_AFTER_PAD=1", "VEK_DEV_NO_PICTURES=1"});
    }
    bool said(const char* text) const { return play.read("vek-ap.log").find(text) != std::string::npos; }
};
}  // namespace

TEST_F(UpdateFromTheTitle, IsInstalledAndStarted) {
    const ProgramEnd end = run("X.X ");
    EXPECT_EQ(end.status, 0) << end.out << end.err;
    EXPECT_TRUE(said("[AP UPDATE] started the new build"));
    EXPECT_EQ(play.read("vek"), newProgram);
    // The new program runs on its own after the old one, so its file may appear only after run has
    // returned.
    Wait_Until([&] { return !play.read("started").empty(); });
    EXPECT_EQ(play.read("started"), "started\n");
}

TEST_F(UpdateFromTheTitle, ChangesNothingWhenItIsNotGenuineOrDoesNotCome) {
    const std::string before = play.read("vek");
    // A well-formed signature of the right manifest, made with another key, so that only the key
    // can be the reason for refusal.
    signature = SigningKey{.seed = "somebody else's key for updates!"}.signatureFile(manifest);
    EXPECT_EQ(run("X.X").status, 0);
    EXPECT_TRUE(said("[AP UPDATE] failed verification"));
    // The signature has to be right again, or the second run would stop at verification and never
    // reach the download.
    signature = SigningKey().signatureFile(manifest);
    archive.clear();
    EXPECT_EQ(run("X.X").status, 0);
    EXPECT_TRUE(said("[AP UPDATE] download failed"));
    // EXPECT_EQ would print both programs in full if they differed.
    EXPECT_TRUE(play.read("vek") == before);
}

TEST_F(UpdateFromTheTitle, IsNotOfferedAgainAfterADecline) {
    EXPECT_EQ(run("T ").status, 0);
    EXPECT_NE(play.read("config.ini").find("update_declined_version = v9.0.0"), std::string::npos);
    // The peer still offers the same release, so only the stored refusal can lead to "no update".
    play.play({"VEK_DEV_EXIT_FRAME=300", "VEK_DEV_NO_PICTURES=1"});
    EXPECT_TRUE(said("[AP UPDATE] no update"));
}
