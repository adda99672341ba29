// Tests the way from the publisher's lists to installed packages, with servers on this computer.
#include "core/job_watch.h"
#include "core/publisher_settings.h"
#include "psx/disc/assets.h"
#include "solo/runtime_job.h"
#include "tests/support/publisher_peers.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"
#include "tests/tracks/small_level.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/install_pump.h"
#include "tracks/service/seed_download.h"
#include "tracks/service/service_download.h"
#include "tracks/service/service_jobs.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <gtest/gtest.h>

using nlohmann::json;

namespace {
// Every test starts with one good track at the service, an author who agrees, and an empty
// registry and repository. A test first changes what the peers publish and then loads the lists
// again, since the client goes on with what it has already loaded.
class ServiceJobsTest : public testing::Test {
protected:
    PublisherPeers peers;
    WorkFolder work;
    const std::string assets = work / "assets";
    PeerTrack track;

    void SetUp() override {
        forgetLists();  // earlier tests may have loaded the lists
        std::filesystem::create_directories(assets);
        // The files have to be set before publish and row are called, since these put the files on
        // the server and describe them in the catalogue. A test that changes the track later has
        // to do both again.
        track.lev = SmallLevel().file();
        track.vrm = SmallVrm_Image(640, 0, 4, 4);
        track.sca = SmallSca();
        track.publish(peers);
        peers.putCatalogue(json::array({track.row()}));
        peers.allowAuthor(track.author);
        peers.putRegistry({{"schema_version", 1}, {"tracks", json::array()}});
        peers.put(std::string(Publisher::CataloguePath) + "index.json", json{{"schema_version", 1}, {"tracks", json::array()}}.dump());
    }
    // The jobs go first: one that is still running could fill the lists again, or use the servers
    // and the folder while they are being destroyed.
    void TearDown() override {
        Jobs_StopAll();
        forgetLists();
    }
    // Both lists belong to the whole process, not to the fixture.
    static void forgetLists() {
        TrackRegistry_Forget();
        Consent_Forget();
    }

    // Puts a package on the repository's server and makes it the only entry of the index,
    // replacing any earlier one. The index carries the digest and size of the manifest, so a
    // catalogue loaded before this call no longer fits the manifest.
    void publishInRepository(const TestPackage& package) {
        const std::string folder = std::string(Publisher::CataloguePath) + "tracks/maple-circuit/";
        for (const PackageInput& file : package.inputs()) peers.put(folder + "original/track." + file.role, file.data);
        peers.put(folder + "manifest.json", package.text());
        const json listed = {{"id", package.uuid},
                             {"manifest_sha256", package.pin()},
                             {"manifest_bytes", package.text().size()},
                             {"title", package.title},
                             {"author", "Somebody"},
                             {"version", package.version},
                             {"folder", "maple-circuit"},
                             {"game", "vek"},
                             {"picture", {{"bytes", 9408}, {"crc32", 1}}}};
        peers.put(std::string(Publisher::CataloguePath) + "index.json", json{{"schema_version", 1}, {"tracks", json::array({listed})}}.dump());
    }
    // Waits only until the check is over, whether it went well or not. A test that cares about the
    // outcome has to look at the state itself.
    void loadConsent() {
        ASSERT_TRUE(Consent_StartInFolder(assets));
        ASSERT_TRUE(Wait_Until([] { return Consent_GetState().state != ListState::Checking; }));
    }
    // Loads the catalogue and expects no message either, so a list that arrived only in part fails
    // the test. After a failure it returns an empty catalogue, and callers check the size before
    // they index it.
    TrackCatalogue loadCatalogue() {
        EXPECT_TRUE(TrackCatalogue_StartRefresh(assets, {}));
        const auto result = Wait_Take(TrackService_TakeCatalogue);
        EXPECT_TRUE(result.value) << result.failure;
        EXPECT_EQ(result.value ? result.value->message : result.failure, "");
        return result.value ? result.value->catalogue : TrackCatalogue();
    }
    // Reads the packages from the disk rather than from any list in memory. It doesn't sort out
    // the ones that fail verification, so tests look at verified themselves.
    std::vector<InstalledRevisionRecord> installed() const {
        std::vector<InstalledRevisionRecord> packages;
        std::string error;
        EXPECT_TRUE(PackageStore_Scan(PackageStore_Folder(assets), {.visit = [&](const auto& package) { packages.push_back(package); }}, &error)) << error;
        return packages;
    }
    // A folder that was never made and an empty one both count as no packages. Anything left in
    // it, even a half-finished package, counts as one.
    bool hasPackages() const { return std::filesystem::exists(assets + "/tracks/packages") && !std::filesystem::is_empty(assets + "/tracks/packages"); }

    // Installs a revision the way a player's pick does, along with the relic revision if the
    // catalogue has a companion for it. Waits for the job, so the packages are on the disk when it
    // returns.
    JobResult<RevisionInstalled> install(const TrackCatalogue& catalogue, const CustomDedavRevision& revision) {
        RevisionInstall wanted = {revision, std::nullopt, assets};
        if (const CustomDedavRevision* companion = TrackService_FindRelicCompanion(catalogue, revision)) wanted.companion = *companion;
        EXPECT_TRUE(TrackService_StartRevisionInstall(wanted));
        return Wait_Take(TrackService_TakeRevisionResult);
    }
};
}  // namespace

TEST_F(ServiceJobsTest, AThousandTracksMakeOneSortedList) {
    json rows = json::array();
    for (int i = 0; i < 1024; ++i) {
        PeerTrack one = track;
        // 389 is odd and so shares no factor with 1024, which makes every id from 1 to 1024 appear
        // exactly once but out of order: 1, 390, 779, 144 and so on.
        one.id = 1 + (i * 389) % 1024;
        // Odd ids get a capital T and even ones a small t, so only a sort that ignores case brings
        // them into the order of their numbers. Adding 10000 gives each number five digits, so
        // that text order is also number order.
        one.name = (one.id % 2 ? "Track " : "track ") + std::to_string(10000 + one.id);
        one.sca.clear();
        rows.push_back(one.row());
    }
    peers.putCatalogue(rows);
    const TrackCatalogue catalogue = loadCatalogue();
    ASSERT_EQ(catalogue.size(), 1024u);
    for (int i = 0; i < 1024; ++i) ASSERT_EQ(catalogue[std::size_t(i)].trackId, i + 1);
    EXPECT_EQ(Consent_ServiceTrackAuthor(5), track.author);

    CustomDedavRevision known;  // a row of the repository, for which the full catalogue has no space
    known.isFromRepository = known.isCurrent = true;
    // This is no JSON, so the repository can't be read and the known row is what remains of it.
    // The refresh has to succeed all the same and stay at 1024 rows.
    peers.put(std::string(Publisher::CataloguePath) + "index.json", "nothing");
    ASSERT_TRUE(TrackCatalogue_StartRefresh(assets, {known}));
    const auto full = Wait_Take(TrackService_TakeCatalogue);
    EXPECT_TRUE(full.value && full.value->catalogue.size() == 1024u) << full.failure;

    // Row 1025 is more than a page may have, and the whole answer is refused instead of being cut.
    rows.push_back(track.row());
    peers.putCatalogue(rows);
    ASSERT_TRUE(TrackCatalogue_StartRefresh(assets, {}));
    EXPECT_EQ(Wait_Take(TrackService_TakeCatalogue).failure, "Invalid Dedav page size");
}

TEST_F(ServiceJobsTest, APickedRevisionBecomesAPackageWithItsMusic) {
    track.version = "1.1";  // no valid version for a package, but authors can choose any text
    track.publish(peers);
    peers.putCatalogue(json::array({track.row()}));
    const TrackCatalogue catalogue = loadCatalogue();
    ASSERT_EQ(catalogue.size(), 1u);
    // Only the catalogue has been loaded so far. Without the list of permissions the install
    // doesn't even start.
    EXPECT_FALSE(TrackService_StartRevisionInstall({catalogue[0], std::nullopt, assets})) << "nobody knows yet whether the author agrees";
    loadConsent();
    const auto result = install(catalogue, catalogue[0]);
    ASSERT_TRUE(result.value) << result.failure;
    const auto packages = installed();
    ASSERT_EQ(packages.size(), 1u);
    EXPECT_TRUE(packages[0].verified) << packages[0].verifyError;
    EXPECT_EQ(packages[0].pin, result.value->pin);
    EXPECT_EQ(packages[0].manifest.title, "Maple Circuit");
    EXPECT_EQ(packages[0].dedavTrackId, 1);
    EXPECT_FALSE(packages[0].author.empty());
    // The registry is empty in this test, so the three laps don't come from there.
    EXPECT_EQ(packages[0].laps, 3);
    EXPECT_NE(packages[0].manifest.file("sca"), nullptr);
}

TEST_F(ServiceJobsTest, ADownloadWaitsForPermissionsThatAreAskedForAnew) {
    loadConsent();
    const TrackCatalogue catalogue = loadCatalogue();
    ASSERT_TRUE(TrackService_StartRevisionInstall({catalogue[0], std::nullopt, assets}));
    // The permissions are asked for again right after the download was started, so for a while
    // there is no settled answer. The download has to wait for the new one and not take the gap
    // for a no.
    loadConsent();
    const auto result = Wait_Take(TrackService_TakeRevisionResult);
    EXPECT_TRUE(result.value) << result.failure;
}

TEST_F(ServiceJobsTest, PermissionsOutlastABrokenTransferOfTheirList) {
    loadConsent();
    // The answer promises 100 bytes and brings one. Retry-After: 0 lets the repeated tries follow
    // at once, so the test doesn't have to sit through pauses.
    peers.putRaw(std::string(Publisher::RegistryPath) + "consent.json", "HTTP/1.1 200 OK\r\nRetry-After: 0\r\nContent-Length: 100\r\n\r\n{");
    loadConsent();
    // The list from the first load is still in force, and still counts as fetched.
    EXPECT_EQ(Consent_GetState().state, ListState::Held);
    EXPECT_EQ(Consent_GetState().source, ListSource::Fetched);
}

TEST_F(ServiceJobsTest, AServiceThatIsDownHasNotLostItsTracks) {
    // The install pump isn't told an assets folder by its callers, so the program has to find its
    // own before the pump is used.
    Assets_LocateGameFolder(".");
    publishInRepository(TestPackage());
    const auto listed = [] {
        // The number of rows may be the same before and after a refresh, so the generation is what
        // shows that a new list has arrived. It has to be read before the refresh starts.
        const u32 before = InstallPump_Tracks().generation;
        InstallPump_RefreshTracks();
        Wait_Until([before] {
            // The pump takes in the results of its jobs frame by frame, as in the game's loop.
            // Without these calls the generation would never change.
            InstallPump_Frame();
            return InstallPump_Tracks().generation != before;
        });
        return InstallPump_Tracks().rows.size();
    };
    // One row is from the service and one from the repository.
    EXPECT_EQ(listed(), 2u);
    // Now the page of the service can't be fetched. Its row stays from the last list, and the
    // message tells the player that something went wrong.
    peers.remove(PublisherPeers::cataloguePage(1));
    EXPECT_EQ(listed(), 2u);
    EXPECT_NE(InstallPump_Tracks().message, "");
    // This answer is valid and says that there are no tracks, so here the row does go.
    peers.putCatalogue(json::array());
    EXPECT_EQ(listed(), 1u) << "now it says so itself";
    peers.remove(std::string(Publisher::CataloguePath) + "index.json");
    EXPECT_EQ(listed(), 1u) << "nor has the repository";
    Wait_Take(TrackService_PollInstalledSweep);  // a new list of tracks also starts a search for missing music
}

TEST_F(ServiceJobsTest, AnUpdateTakesNoTrackFromASeedThatIsBeingMade) {
    Assets_LocateGameFolder(".");
    TestPackage old;
    // The old package gets the UUID that packages of the service's track 1 have, so the install
    // below treats it as an older revision of the same track.
    old.uuid = TrackPage_PackageUuid(1);
    old.writeTo(PackageStore_Folder(assets));
    loadConsent();
    const TrackCatalogue catalogue = loadCatalogue();
    const auto pump = [](auto done) {
        return Wait_Until([&done] {
            InstallPump_Frame();
            return done();
        });
    };
    // From here on a seed counts as being prepared, and its preparation may have picked the old
    // package already.
    SoloJob_BeginPreparation(JobKind::Generate, "");
    ASSERT_TRUE(InstallPump_StartTrack(catalogue.at(0)));
    EXPECT_TRUE(pump([] { return !InstallPump_Download().isRunning; }));
    EXPECT_TRUE(pump(Jobs_AreQuiet));
    // The new revision is installed and no job is running any more, yet the old package is still
    // there: its removal is put off, not forgotten.
    EXPECT_EQ(installed().size(), 2u);
    // With the preparation over, later frames of the pump remove the old package without a new
    // request.
    SoloJob_EndPreparation();
    EXPECT_TRUE(pump([this] { return installed().size() == 1; }));
}

TEST_F(ServiceJobsTest, ATrackOfTheRepositoryIsInstalledAsItsManifestHasIt) {
    peers.putCatalogue(json::array());
    // The manifest names a path that leads out of the package's own folder.
    publishInRepository(TestPackage().add("vrm", "../track.vrm", track.vrm));
    TrackCatalogue catalogue = loadCatalogue();
    ASSERT_EQ(catalogue.size(), 1u);
    // No permission list was loaded in this test: a row of the repository gets as far as its
    // manifest without one, and it is the path that stops it.
    EXPECT_EQ(install(catalogue, catalogue[0]).failure, "manifest.json lists an unsafe path");

    const TestPackage good;
    publishInRepository(good);
    // The catalogue still has the digest of the earlier manifest, so a manifest that is good in
    // itself is refused until the list is loaded anew.
    EXPECT_EQ(install(catalogue, catalogue[0]).failure, "manifest.json does not match the track list; refresh and retry");
    EXPECT_FALSE(hasPackages());
    catalogue = loadCatalogue();
    ASSERT_EQ(catalogue.size(), 1u);
    const auto result = install(catalogue, catalogue[0]);
    ASSERT_TRUE(result.value) << result.failure;
    // The pin is the digest of the manifest. Equal pins mean that the manifest was stored as
    // published and not written anew.
    EXPECT_EQ(result.value->pin, good.pin());
    ASSERT_EQ(installed().size(), 1u);
    EXPECT_TRUE(installed()[0].verified) << installed()[0].verifyError;
}

TEST_F(ServiceJobsTest, TheRelicRaceBringsItsOwnRevision) {
    PeerTrack relic = track;
    relic.version = "1.0.0-relic";
    relic.sca.clear();
    // Another picture size gives the textures another digest. With the same files the two
    // revisions could not be told apart.
    relic.vrm = SmallVrm_Image(640, 0, 8, 4);
    json row = track.row();
    // The relic files are added to the same track as further downloads. Their ids move up by 50 to
    // stay clear of the first revision's, and the address has to follow the id, because the file
    // is served there.
    for (json file : relic.rows(3)) {
        file["id"] = file["id"].get<int>() + 50;
        file["download_url"] = "/api/v3/tracks/1/downloads/" + std::to_string(file["id"].get<int>());
        peers.put(file["download_url"], file["type"] == "lev" ? relic.lev : relic.vrm);
        row["downloads"].push_back(file);
    }
    peers.putCatalogue(json::array({row}));
    const auto revision = [](const PeerTrack& one) {
        return json{
            {"revision", one.version},
            {"files",
             {{"lev", {{"sha256", Sha256_Hex(one.lev)}, {"size", one.lev.size()}}}, {"vrm", {{"sha256", Sha256_Hex(one.vrm)}, {"size", one.vrm.size()}}}}}};
    };
    // The pair ties the two revisions together by their names, which have to equal the versions.
    // The digests let the client recognise the service's files as these revisions.
    peers.putRegistry(
        {{"schema_version", 1},
         {"tracks",
          {{{"track_key", "maple-circuit"},
            {"display_title", "Maple Circuit"},
            {"revisions", {revision(track), revision(relic)}},
            {"mode_pairs",
             {{{"race", track.version}, {"relic", relic.version}, {"relic_targets", {{"sapphire", 3000}, {"gold", 2000}, {"platinum", 1000}}}}}}}}}});
    loadConsent();
    const TrackCatalogue catalogue = loadCatalogue();
    // One track, but a row for each of its revisions.
    ASSERT_EQ(catalogue.size(), 2u);
    const auto result = install(catalogue, catalogue[0]);
    ASSERT_TRUE(result.value) << result.failure;
    EXPECT_EQ(result.value->notes, "");
    // A single request installed both packages, and the empty notes say that the companion made no
    // trouble.
    EXPECT_EQ(installed().size(), 2u);
}

TEST_F(ServiceJobsTest, WhatIsNotAsListedLeavesNothingBehind) {
    loadConsent();
    const TrackCatalogue catalogue = loadCatalogue();
    const std::string path = "/api/v3/tracks/1/downloads/" + std::to_string(track.vrmId());
    std::vector<u8> damaged = track.vrm;
    // One bit of the last byte is flipped. The size stays right, so only the digest can show the
    // damage.
    damaged.back() ^= 1;
    // Each answer replaces the download of the textures, while the level is still served as it
    // should be. So a failure halfway through an install is what is tested: bad content, 9 MiB
    // where little is expected, a redirect that isn't followed, and a service that stays down.
    struct Case {
        std::string answer, sentence;
    } cases[] = {
        {HttpsPeer::ok(std::string(damaged.begin(), damaged.end())), "Dedav file differs from the selected source revision; refresh and retry"},
        {HttpsPeer::ok(std::string(9 << 20, 'x')), "Project Dedav returned a file larger than this client accepts."},
        {"HTTP/1.1 302 Found\r\nLocation: /elsewhere\r\nContent-Length: 0\r\n\r\n", "Project Dedav refused the file (HTTP 302)."},
        {"HTTP/1.1 503 Down\r\nRetry-After: 0\r\nContent-Length: 0\r\n\r\n", "Project Dedav is unavailable (HTTP 503). Retry later."},
    };
    for (const Case& one : cases) {
        peers.putRaw(path, one.answer);
        const auto result = install(catalogue, catalogue[0]);
        EXPECT_FALSE(result.value);
        EXPECT_EQ(result.failure, one.sentence);
        EXPECT_FALSE(hasPackages());
    }
    // The new list no longer names the author. It takes effect only once it has been loaded, and
    // then a catalogue row that could be installed before is refused.
    peers.putConsent({{"format", 1}, {"authors", json::array()}});
    loadConsent();
    EXPECT_FALSE(TrackService_StartRevisionInstall({catalogue[0], std::nullopt, assets})) << "the author's yes was taken back";
}

TEST_F(ServiceJobsTest, ASeedGetsExactlyTheTrackThatItPins) {
    SeedTrackDownload wanted;
    wanted.tracksFolder = assets + "/tracks";
    wanted.folder = wanted.tracksFolder + "/birch-loop";
    wanted.trackId = track.id;
    wanted.levMediaId = track.levId();
    wanted.vrmMediaId = track.vrmId();
    wanted.levSha256 = Sha256_Hex(track.lev);
    // A well-formed digest, but not that of track.vrm, so the first full download has to end at
    // the comparison. The right one is set further down.
    wanted.vrmSha256 = std::string(64, '0');
    wanted.packageUuid = "12345678-9abc-4def-8123-456789abcdef";
    wanted.version = "1.0.0";
    wanted.title = "Maple Circuit";
    wanted.trackKey = "birch-loop";
    wanted.race = {3, 3000, 2000, 1000};
    // Starts the download, waits until it is no longer working, and returns the final status. It
    // captures wanted by reference, so changes made between the runs take effect.
    const auto run = [&] {
        EXPECT_TRUE(TrackDownload_Start(wanted));
        Wait_Until([] { return TrackDownload_GetStatus().state != DownloadState::Working; });
        return TrackDownload_GetStatus();
    };
    // No permission list has been loaded yet. The start is refused, and the text says that the
    // answer is still being looked for.
    EXPECT_FALSE(TrackDownload_Start(wanted));
    EXPECT_EQ(TrackDownload_GetStatus().text, "Checking which authors allow in-game download...");
    // There are no authors in this list. The permission comes from the track's own entry, which is
    // found by wanted.trackKey.
    peers.putConsent({{"format", 1}, {"authors", json::array()}, {"tracks", {{{"track_key", "birch-loop"}, {"client_listing", {{"status", "granted"}}}}}}});
    loadConsent();
    EXPECT_EQ(run().text, "The downloaded VRM does not match the pinned file. Nothing was installed.");
    EXPECT_FALSE(hasPackages());

    // The rows are the level, the textures and the music, in this order. otherMusic is a copy and
    // is made before the version changes, so the first music row keeps the old version.
    json files = track.rows(2), otherMusic = files[2];  // as if the author had renewed only the textures; each of the two versions has its own music file
    files[1]["version"] = otherMusic["version"] = "1.0.1";
    otherMusic["id"] = 99;
    otherMusic["download_url"] = "/api/v2/tracks/1/downloads/99";
    files.push_back(otherMusic);
    peers.put("/api/v2/tracks/1/downloads", json{{"data", files}}.dump());
    wanted.vrmSha256 = Sha256_Hex(track.vrm);
    EXPECT_EQ(run().text, "Download verified. Shared package installed.");
    const auto packages = installed();
    ASSERT_EQ(packages.size(), 1u);
    EXPECT_TRUE(packages[0].verified) << packages[0].verifyError;
    // If the relic times are ready, gold is 2000 and with three laps the sum is 2003. If not, gold
    // has to be 0, which leaves 3. Any other mix of the two fields fails.
    EXPECT_EQ(packages[0].relicGold + packages[0].laps, packages[0].relicReady ? 2003 : 3);
    EXPECT_NE(packages[0].manifest.file("sca"), nullptr);

    wanted.packageUuid = "";  // without a package's UUID, the track is stored as two single files in its own folder
    EXPECT_EQ(run().text, "Download verified. Finishing local setup...");
    EXPECT_EQ(work.read(wanted.folder + "/original/track.vrm"), std::string(track.vrm.begin(), track.vrm.end()));
    // Now the folder holds a level that doesn't match the pinned one. The download must not
    // overwrite it, as it may be the only copy the player has.
    work.write(wanted.folder + "/original/track.lev", "the player's own");
    EXPECT_EQ(run().text, "Its folder already has a different track.lev or track.vrm. Move it out, then try again. Nothing was changed.");
    EXPECT_EQ(work.read(wanted.folder + "/original/track.lev"), "the player's own");
}

TEST_F(ServiceJobsTest, MissingMusicIsFetchedLater) {
    loadConsent();
    // The same revision as track, but listed without music, so the first install gives a package
    // that has none.
    PeerTrack mute = track;
    mute.sca.clear();
    peers.putCatalogue(json::array({mute.row()}));
    TrackCatalogue catalogue = loadCatalogue();
    ASSERT_TRUE(install(catalogue, catalogue[0]).value);
    peers.putCatalogue(json::array({track.row()}));
    catalogue = loadCatalogue();
    // The catalogue now lists music for a revision that is already installed. The sweep compares
    // the two and fetches only what the package lacks; its result is the number of packages
    // concerned.
    ASSERT_TRUE(TrackService_StartInstalledSweep(catalogue, assets));
    EXPECT_EQ(Wait_Take(TrackService_PollInstalledSweep).value, 1);
    // The pin is read again after the sweep and not kept from the install, and the package has to
    // pass verification with the music in it.
    const auto package = PackageFolder_LoadVerified(PackageStore_PackageFolder(assets, installed()[0].pin), installed()[0].pin);
    ASSERT_TRUE(package);
    EXPECT_TRUE(std::ranges::equal(package->soundArchive(), track.sca));

    // Without digests the sweep can't tell from the list whether the music in the package is the
    // listed one.
    for (CustomDedavRevision& row : catalogue) row.music.sha256 = row.revisionMusic.sha256 = "";  // the service doesn't have to publish these digests
    ASSERT_TRUE(TrackService_StartInstalledSweep(catalogue, assets));
    // The package is counted again, but the number of requests below shows that its music wasn't
    // downloaded a second time.
    EXPECT_EQ(Wait_Take(TrackService_PollInstalledSweep).value, 1);
    EXPECT_EQ(peers.asked(catalogue[0].music.path), 1) << "it is here";
}
