// Tests whole updates with a release service on this computer, and which addresses an update may use.
#include "updater/updater.h"

#include "core/digest.h"
#include "core/job_watch.h"
#include "core/publisher_settings.h"
#include "platform/plat.h"
#include "psx/disc/disc.h"
#include "tests/support/https_peer.h"
#include "tests/support/test_disc.h"
#include "tests/support/wait.h"
#include "tests/updater/release_maker.h"
#include "updater/release_http.h"
#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <sys/resource.h>

using namespace std::chrono_literals;
namespace fs = std::filesystem;

// Stands in for the new build. It writes its arguments under another name and then renames the
// file, so whoever waits for "started" never reads half of it. The name is relative, so the file
// shows up beside the program only if the restart runs it in the game folder.
static const std::string NewProgram = "#!/bin/sh\necho \"$*\" > started.tmp && mv started.tmp started\n";

static std::string archiveOf(const std::string& program) {
    return Make_Gzip(Make_Tar({{"zantro-v2.0.0/vek_native_ap", program, '0', 0755}, {"zantro-v2.0.0/vek.apworld", "world 2"}}));
}

namespace {
// What the release service hands out. The members are initialised in the order of their
// declaration, so archive must stay before manifest, and manifest before signature. A test that
// changes archive later leaves the other two as they were until it calls sign.
struct Release {
    std::string latest = Make_LatestAnswer("v2.0.0"), archive = archiveOf(NewProgram), manifest = Make_Manifest("v2.0.0", archive);
    std::string signature = SigningKey().signatureFile(manifest);
    std::string archiveHost{Publisher::ReleaseAssetHosts[0]};
    // Counts the redirects before the archive itself arrives. With 4, the asset's address leads to
    // /files/3, then to /files/2, /files/1 and /files/0, which sends the archive.
    int redirects = 1;
    std::size_t sent = std::string::npos;  // the connection breaks after this many bytes of the archive; npos: it doesn't break

    void sign() {
        manifest = Make_Manifest("v2.0.0", archive);
        signature = SigningKey().signatureFile(manifest);
    }
};

// Gives each test a game folder with two files, a local server under the real host names and an
// updater that starts anew. The server answers from release, so a test changes that to change what
// the updater finds.
class Updater : public testing::Test {
protected:
    Updater() : peer("*.releases.invalid", [this](const std::string& request, const HttpsPeer::Send& send) { return answer(request, send); }) {
        for (const std::string_view host :
             {Publisher::ReleaseApiHost, Publisher::ReleaseWebHost, Publisher::ReleaseAssetHosts[0], Publisher::ReleaseAssetHosts[1]})
            peer.serve(std::string(host));
        // An untouched game folder holds exactly these two files, which is why the tests compare
        // fileCount with 2.
        fs::create_directory(folder);
        std::ofstream(program) << "old program";
        std::ofstream(folder / "vek.apworld") << "world 1";
        Updater_BeginAnew(program, SigningKey().publicText());
    }
    ~Updater() override {
        // An answer that still waits in sendArchive would otherwise never end. The updater's state
        // is shared by the whole process, so it is reset for the next test.
        isSlow = false;
        Updater_BeginAnew("", "");
    }

    bool answer(const std::string& request, const HttpsPeer::Send& send) {
        // Skips "GET " and ends at the next space, which gives the path with its query.
        const std::string path = request.substr(4, request.find(' ', 4) - 4);
        if (path.starts_with("/repos/zantro/zantro/releases/latest?vek_check=")) return send(HttpsPeer::ok(release.latest));
        if (path.ends_with("/v2.0.0/manifest.json")) return send(HttpsPeer::ok(release.manifest));
        if (path.ends_with("/v2.0.0/manifest.json.minisig") && !release.signature.empty()) return send(HttpsPeer::ok(release.signature));
        // Must come before the test for the beginning /files/, which would turn 0 into a redirect
        // to /files/-1.
        if (path == "/files/0") return sendArchive(send);
        if (path.starts_with("/files/")) return redirect(send, std::stoi(path.substr(7)) - 1);
        if (path.ends_with("/v2.0.0/" + UpdateFiles_ArchiveName("v2.0.0", ThisUpdatePlatform))) return redirect(send, release.redirects - 1);
        return send("HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n");
    }
    bool redirect(const HttpsPeer::Send& send, int left) const {
        return send("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: https://" + release.archiveHost + "/files/" + std::to_string(left) + "\r\n\r\n");
    }
    bool sendArchive(const HttpsPeer::Send& send) const {
        // end is the second half of the archive. An archive of 1000 bytes is sent as the headers
        // with 500 bytes and, once isSlow is false, the other 500.
        const std::string whole = HttpsPeer::ok(release.archive), end = whole.substr(whole.size() - release.archive.size() / 2);
        // The size of whole less that of the archive is the length of the headers, so sent counts
        // bytes of the archive alone. The result is false even if sending worked.
        if (release.sent != std::string::npos) return send(whole.substr(0, whole.size() - release.archive.size() + release.sent)) && false;
        if (!send(std::string_view(whole).substr(0, whole.size() - end.size()))) return false;
        while (isSlow) std::this_thread::sleep_for(1ms);
        return send(end);
    }

    static UpdaterState waitWhile(std::initializer_list<UpdaterState> busy) {
        const auto state = [] { return Updater_GetState().state; };
        Wait_Until([&] { return std::ranges::find(busy, state()) == busy.end(); });
        return state();
    }
    static UpdaterState check(const char* running = "v1.0.0", const char* declined = "") {
        Updater_StartCheck(running, declined);
        return waitWhile({UpdaterState::Checking});
    }
    // Needs an offer from check. Verifying follows the transfer, so both states count as busy.
    static UpdaterState download() {
        Updater_StartDownload();
        return waitWhile({UpdaterState::Downloading, UpdaterState::Verifying});
    }
    // A missing file reads as an empty string.
    std::string read(const char* name) const {
        std::ifstream file(folder / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // Counts everything directly in the game folder, so staged files left behind show up as well.
    std::size_t fileCount() const { return std::distance(fs::directory_iterator(folder), {}); }

    ScratchFolder scratch;
    const fs::path folder = scratch.path() / "game";
    const std::string program = folder / "kart";
    Release release;
    std::atomic<bool> isSlow = false;  // true: the server waits in the middle of the archive
    // Declared last, so it is built after release and isSlow, which its answers read, and is
    // destroyed before them.
    HttpsPeer peer;
};
}  // namespace

TEST_F(Updater, GoesFromTheCheckToTheRestart) {
    ASSERT_EQ(check(), UpdaterState::Offer) << Updater_GetMessage();
    EXPECT_EQ(Updater_GetState().version, "v2.0.0");

    // The longest chain that is followed; the test of refused releases shows that 5 redirects are
    // too many.
    release.redirects = 4;
    isSlow = true;
    Updater_StartDownload();
    int progress = 0;
    // Progress counts in thousandths. The server holds back the second half, so the value stays
    // near 500 until isSlow is cleared, and the test can't miss it.
    Wait_Until([&] {
        progress = Updater_GetState().progress;
        return progress >= 400 && progress <= 600;
    });
    EXPECT_NEAR(progress, 500, 10);
    isSlow = false;
    ASSERT_EQ(waitWhile({UpdaterState::Downloading, UpdaterState::Verifying}), UpdaterState::Ready) << Updater_GetMessage();
    EXPECT_EQ(Updater_GetMessage(), "staged v2.0.0 (2 files)");
    // Downloading only stages the files. The program in use is replaced by Updater_Install.
    EXPECT_EQ(read("kart"), "old program");

    ASSERT_EQ(Updater_Install(), 1) << Updater_GetMessage();
    EXPECT_EQ(read("kart"), NewProgram);
    EXPECT_EQ(read("vek.apworld"), "world 2");
    std::string trusted;
    EXPECT_TRUE(Plat_SecretGet("installed-program", trusted) && trusted == Sha256_Hex(Bytes_Of(NewProgram))) << "./run starts it as this player's own";
    ASSERT_EQ(Disc_ValidateImage(TestDisc_Image(), true), DiscCheck::Valid);
    ASSERT_TRUE(Updater_RestartNewBuild());
    Wait_Until([&] { return fs::exists(folder / "started"); });
    EXPECT_EQ(read("started"), "--disc " + TestDisc_Image().string() + "\n") << "the disc that is played may be known from the command line alone";

    // The first start of the new version still finds the old program as kart.old. It stays until
    // Updater_RemoveRollbackCopy is called.
    EXPECT_EQ(Updater_RecoverAtStartup("v2.0.0"), UpdateRecovery::FirstStart);
    EXPECT_EQ(read("kart.old"), "old program");
    Updater_RemoveRollbackCopy();
    // The program, vek.apworld and the file "started" remain.
    EXPECT_EQ(fileCount(), 3u);
}

TEST_F(Updater, OffersNothingThatThePlayerHasOrDeclined) {
    EXPECT_EQ(check("v2.0.0"), UpdaterState::NoUpdate);
    EXPECT_EQ(Updater_GetMessage(), "no newer release to offer (latest v2.0.0, running v2.0.0)");
    // The result of the first check stands, though v1.0.0 would get the offer. Another check needs
    // Updater_BeginAnew first.
    EXPECT_EQ(check("v1.0.0"), UpdaterState::NoUpdate) << "one check a run";
    Updater_BeginAnew(program, "");
    EXPECT_EQ(check("v1.0.0", "v2.0.0"), UpdaterState::NoUpdate);
    EXPECT_EQ(Updater_GetMessage(), "no newer release to offer (latest v2.0.0, running v1.0.0, declined v2.0.0)");
    Updater_BeginAnew(program, "");
    release.latest = "{}";
    EXPECT_EQ(check(), UpdaterState::NoUpdate);
    EXPECT_EQ(Updater_GetMessage(), "latest release is not updater-visible");
}

TEST_F(Updater, RefusesEveryReleaseThatIsNotAsItShouldBe) {
    // Each spoil changes a fresh release, and the message shows which check stopped it. Where a
    // manifest or an archive is replaced and signed again, the signatures hold and a later check
    // has to refuse it.
    const struct {
        void (*spoil)(Release&);
        UpdaterState state;
        const char* message;
    } cases[] = {
        {[](Release& r) { r.signature.replace(r.signature.find("made by"), 7, "sold by"); }, UpdaterState::FailedVerification,
         "verification failed: trusted comment signature invalid"},
        {[](Release& r) {
             r.signature = SigningKey{"another key that signs an update", "the next"}.signatureFile(r.manifest);
         },
         UpdaterState::FailedVerification, "verification failed: signature made by another key"},
        {[](Release& r) { r.signature = SigningKey().signatureFile(r.manifest = Make_Manifest("v0.9.0", r.archive)); }, UpdaterState::FailedVerification,
         "verification failed: signed version is not the offered release"},
        {[](Release& r) { r.archive += "x"; }, UpdaterState::FailedVerification, "verification failed: archive SHA-256 mismatch"},
        {[](Release& r) {
             // Signing again makes the digest match, so the path that leads out of the folder is
             // the reason for the refusal. The case before it leaves the manifest alone and fails
             // at the digest.
             r.archive = Make_Gzip(Make_Tar({{"zantro-v2.0.0/../kart", "x"}}));
             r.sign();
         },
         UpdaterState::FailedVerification, "verification failed: archive contents refused"},
        {[](Release& r) { r.sent = 20; }, UpdaterState::DownloadFailed, "download failed: partial download"},
        {[](Release& r) { r.archiveHost = "elsewhere.invalid"; }, UpdaterState::DownloadFailed,
         "download failed: address outside the release topology refused"},
        {[](Release& r) { r.redirects = 5; }, UpdaterState::DownloadFailed, "download failed: too many redirects"},
        {[](Release& r) { r.signature.clear(); }, UpdaterState::DownloadFailed, "download failed: HTTP 404"},
        {[](Release& r) { r.manifest.resize(5000); }, UpdaterState::DownloadFailed, "download failed: response too large"},
    };
    for (const auto& c : cases) {
        // The release is restored before it is spoilt, so no case inherits the change of another.
        // The updater begins anew as well, since it checks only once.
        release = {};
        c.spoil(release);
        Updater_BeginAnew(program, SigningKey().publicText());
        ASSERT_EQ(check(), UpdaterState::Offer);
        EXPECT_EQ(download(), c.state) << c.message;
        EXPECT_EQ(Updater_GetMessage(), c.message);
        // Nothing is ready, so nothing is installed, and the folder must hold no remains of the
        // attempt.
        EXPECT_EQ(Updater_Install(), 0);
        EXPECT_EQ(fileCount(), 2u) << c.message;
    }
}

TEST_F(Updater, LeavesAFullDiskAsItWas) {
    // The program of 3 MiB is larger than the limit of 2 MiB set below, so it can't be written in
    // full.
    release.archive = archiveOf(std::string(3 << 20, 'p'));
    release.sign();
    ASSERT_EQ(check(), UpdaterState::Offer);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Keeps the hard limit, because a process without privileges couldn't raise it again
    // afterwards.
    const rlimit small = {2 << 20, before.rlim_max};
    // Writing beyond the limit raises this signal, which ends the process by default. Ignored, it
    // lets the write fail with an error that the updater can report.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const UpdaterState state = download();
    // The limit holds for the whole process, so it is lifted once the download has ended and
    // before anything is compared.
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(state, UpdaterState::InstallFailed);
    EXPECT_EQ(Updater_GetMessage(), "staging failed: file operation failed");
    EXPECT_EQ(fileCount(), 2u);
}

TEST_F(Updater, StopsWhenThePlayerChangesHisMind) {
    ASSERT_EQ(check(), UpdaterState::Offer);
    isSlow = true;
    Updater_StartDownload();
    // The server is still holding back the second half, so this always hits a download under way.
    Updater_CancelDownload();
    isSlow = false;
    EXPECT_TRUE(Wait_Until(Jobs_AreQuiet));
    EXPECT_EQ(Updater_GetMessage(), "download cancelled") << "and what was still on its way changes nothing";
    EXPECT_EQ(fileCount(), 2u);
    // Cancelling keeps the offer: the download starts again without another check.
    ASSERT_EQ(download(), UpdaterState::Ready) << Updater_GetMessage();
    EXPECT_GT(fileCount(), 2u);
    // Dismissing a staged update also removes its files.
    Updater_Dismiss();
    EXPECT_EQ(fileCount(), 2u);
    EXPECT_EQ(Updater_GetState().state, UpdaterState::NoUpdate);
}

TEST(ReleaseHttp, KeepsToItsHostsAndPaths) {
    // The first address ends in the number 7. With 19 more digits it has 20 and is allowed; with
    // 20 more it has 21 and is refused.
    const std::string api = Updater_LatestReleaseUrl(7), asset = Updater_AssetUrl("v2.0.0", "manifest.json");
    // download is the part before the tag, to which the cases add their own paths. other lies on a
    // host that may be reached only through a redirect, and there even a path with two dots is
    // allowed.
    const std::string download = asset.substr(0, asset.find("v2.0.0")), other = "https://" + std::string(Publisher::ReleaseAssetHosts[1]) + "/any/../path";
    const struct {
        std::string address;
        bool isFirst, isRedirect;  // whether the address is allowed directly, and as a redirect
    } cases[] = {
        {api, true, false},
        {api + "1234567890123456789", true, false},
        {api + "12345678901234567890", false, false},
        {api + "a", false, false},
        {asset, true, true},
        {"HTTPS" + asset.substr(5), false, false},
        {"http" + asset.substr(5), false, false},
        {"https://WWW" + asset.substr(11), true, true},
        {"https://you@" + asset.substr(8), false, false},
        {download + "a/../b", false, false},
        {download + "a/./b", false, false},
        {download + "a b", false, false},
        {download + "a\\b", false, false},
        {download + "a#b", false, false},
        {download + "\xC3\xA4", false, false},
        {download + std::string(4096 - download.size(), 'a'), true, true},
        {download + std::string(4097 - download.size(), 'a'), false, false},
        {other, false, true},
        {"https://" + std::string(Publisher::ReleaseAssetHosts[1]) + ":444/", false, false},
        {"https://elsewhere.invalid/", false, false},
        {"", false, false},
    };
    std::string host, path;
    for (const auto& c : cases) {
        EXPECT_EQ(Updater_CheckAddress(c.address, false, host, path), c.isFirst) << c.address;
        EXPECT_EQ(Updater_CheckAddress(c.address, true, host, path), c.isRedirect) << c.address;
    }
}
