/*
 * Runs track packages through their life on a real disk: staging in the inbox, installing,
 * scanning, searching, adding music and removing. Each test builds a small package with
 * TestPackage in a temporary folder, damages or links something, and compares the result and the
 * exact refusal text. A package lies in a folder named after its pin, so the tests can find and
 * spoil its files directly. The store's generation counter and remembered manifests outlive a
 * single test, which is why counters are compared with an earlier reading.
 */
#include "tests/support/full_disk.h"
#include "tests/support/opened_files.h"
#include "tests/support/work_folder.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/store/builtin_packages.h"
#include "tracks/store/custom_package.h"
#include "tracks/store/package_files.h"
#include "tracks/store/package_finders.h"
#include "tracks/store/package_inbox.h"
#include "tracks/store/package_music.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <thread>

namespace fs = std::filesystem;

// The temporary stream closes at the end of the statement, so the next line already finds the
// whole text. It replaces an existing file, and a path that can't be opened goes unnoticed, so the
// parent folder must exist.
static void write(const std::string& path, std::string_view text) { std::ofstream(path, std::ios::binary) << text; }

// An empty result means that nothing was thrown, so a case that should succeed is compared with
// "". Only exceptions derived from std::exception are caught.
template <class Work> static std::string refusalOf(Work work) {
    try {
        work();
    } catch (const std::exception& refusal) { return refusal.what(); }
    return {};
}

TEST(PackageFiles, StayInTheirFolder) {
    const WorkFolder game;
    const std::string root = game / "assets/tracks/packages/pin";
    fs::create_directories(root + "/inner");
    write(root + "/inner/file", "12345");
    write(root + "/empty", "");
    // Both links lead to places inside the root, so a refusal shows that links as such are
    // refused, not merely paths that leave the folder.
    fs::create_symlink("inner", root + "/link");
    fs::create_symlink("inner/file", root + "/alias");
    const std::string wrongKind = "Package path is reparse-pointed or has wrong file type", ambiguous = "Ambiguous package directory component",
                      bounds = "Package file size outside bounds";
    // Each path is read with a limit of 5 bytes. The first file has exactly 5, so the limit is
    // inclusive, and an empty file counts as out of bounds too.
    const std::pair<const char*, std::string> cases[] = {
        {"inner/file", ""},
        {"link/file", wrongKind},
        {"alias", wrongKind},
        {"inner", wrongKind},
        {"/inner", ambiguous},
        {"inner//file", ambiguous},
        {"inner/../empty", ambiguous},
        {"inner\\file", ambiguous},
        {"empty", bounds},
        {"", "Package file path required"},
        {"none", "Cannot open package path"},
    };
    for (const auto& [path, sentence] : cases) EXPECT_EQ(refusalOf([&] { PackageFile_ReadBounded(root, path, 5); }), sentence) << path;
    EXPECT_EQ(refusalOf([&] { PackageFile_ReadBounded(root, "inner/file", 4); }), bounds);
    // Writing refuses a file that exists, so stored content can't be overwritten this way. Missing
    // folders on the path are created, but a link among them is refused.
    EXPECT_EQ(refusalOf([&] { PackageFile_WriteNew(root, "inner/file", {}); }), "Cannot open package path");
    EXPECT_EQ(refusalOf([&] { PackageFile_WriteNew(root, "link/new", {}); }), "Cannot create package payload directory");
    EXPECT_EQ(refusalOf([&] { PackageFile_WriteNew(root, "a/b/new", Bytes_Of("x")); }), "");
    EXPECT_TRUE(fs::exists(root + "/a/b/new"));
}

TEST(PackageStore, TracksMayLieOnAnotherDisk) {
    const WorkFolder game;
    const ScratchFolder disk;
    const TestPackage source;
    // This path is relative while later ones start with `game`; they meet because the work folder
    // is the current folder.
    fs::create_directory("assets");
    fs::create_directory_symlink(disk.path(), "assets/tracks");
    fs::create_directory(disk / "inbox");
    source.writeTo(disk / "inbox");
    std::string refusal;
    EXPECT_EQ(PackageStore_InstallFromInbox(game / "assets", source.pin()), Publishing::Published);
    EXPECT_TRUE(fs::exists(disk / ("packages/" + source.pin() + "/manifest.json").c_str()));
    EXPECT_TRUE(PackageStore_RemovePackage(game / "assets", source.pin(), &refusal)) << refusal;
    EXPECT_FALSE(fs::exists(disk / ("packages/" + source.pin()).c_str()));

    // Now the inbox itself is a link, one level below the permitted one. The package goes straight
    // into the store, since the inbox can't deliver it, and removing it must still succeed.
    fs::rename(disk / "inbox", disk / "elsewhere");
    fs::create_directory_symlink(disk / "elsewhere", disk / "inbox");
    source.writeTo(disk / "packages");
    EXPECT_TRUE(PackageStore_RemovePackage(game / "assets", source.pin(), &refusal)) << refusal;
    const std::vector<RefusedFile> refused = PackageInbox_List(game / "assets").refused;
    ASSERT_EQ(refused.size(), 1u);
    // Position 0 means that the text starts with this sentence; what follows it is left open.
    EXPECT_EQ(refused[0].text().find("assets/tracks/inbox: it is behind a link. Only assets/tracks itself can be a link"), 0u) << refused[0].text();
}

TEST(PackageStore, InstallsOnceAndRemoves) {
    const ScratchFolder assets;
    const TestPackage source;
    const std::string pin = source.pin(), folder = assets / ("tracks/packages/" + pin).c_str();
    // The counter belongs to the whole process and other tests may have raised it, so only the
    // differences from this value count.
    const u32 generation = PackageStore_Generation();
    std::string refusal;
    fs::create_directories(assets / "tracks/inbox");
    source.writeTo(assets / "tracks/inbox");
    fs::create_directories(assets / "tracks/packages");
    write(folder, "sent");  // a file in place of the folder
    EXPECT_EQ(PackageInbox_List(assets.path()).folders, std::vector{pin});
    // The file that occupies the pin's name doesn't stop the installation; it is moved aside. The
    // second call finds a whole package and changes nothing.
    EXPECT_EQ(PackageStore_InstallFromInbox(assets.path(), pin), Publishing::Published);
    EXPECT_EQ(PackageStore_InstallFromInbox(assets.path(), pin), Publishing::WasThere);
    EXPECT_TRUE(fs::exists(folder + "/manifest.json") && fs::exists(assets / "tracks/inbox"));

    write(folder + "/original/track.lev", "short");  // a damaged package is reported, not replaced
    EXPECT_EQ(refusalOf([&] { PackageStore_InstallFromInbox(assets.path(), pin); }), "Missing, duplicate or incorrectly sized package input");

    // The link inside the package leads to a folder that must survive. Removal has to delete the
    // link itself, because following it would delete the file `kept`.
    fs::create_directories(assets / "outside");
    write(assets / "outside/kept", "x");
    fs::create_directory_symlink(assets / "outside", folder + "/link");
    // This is what an interrupted removal leaves behind. It isn't empty, so simply renaming the
    // package to this name would fail; the remains must be cleared first.
    fs::create_directories(assets / ("tracks/packages/.removing-" + pin + "/left over").c_str());
    // One publication has counted once. Neither the call that found the package there nor the one
    // that reported damage has raised the counter.
    EXPECT_EQ(PackageStore_Generation(), generation + 1);
    EXPECT_TRUE(PackageStore_RemovePackage(assets.path(), pin, &refusal)) << refusal;
    EXPECT_EQ(PackageStore_Generation(), generation + 2) << "lists of tracks are read anew";
    EXPECT_TRUE(PackageInbox_List(assets.path()).folders.empty()) << "or it would come back with the next look there";
    EXPECT_EQ(std::distance(fs::directory_iterator(assets / "tracks/packages"), {}), 1) << "only the sent file, under another name";
    EXPECT_TRUE(fs::exists(assets / "outside/kept"));
    EXPECT_FALSE(PackageStore_RemovePackage(assets.path(), pin, &refusal));
    EXPECT_EQ(refusal, "This track is not installed any more");
    // Capital letters are refused before anything is looked up, so the text differs from that for
    // a missing package.
    EXPECT_FALSE(PackageStore_RemovePackage(assets.path(), std::string(64, 'A'), &refusal));
    EXPECT_EQ(refusal, "Expected assets directory and exact lowercase package pin");

    const ScratchFolder taken;
    // With a file named `tracks` no folder can be made below it. Staging reports this through its
    // result and the text, whereas PackageStore_InstallFromInbox throws.
    write(taken / "tracks", "a file in the way");
    EXPECT_EQ(PackageStore_StageIntoInbox(*source.build(), taken.path(), &refusal), Publishing::Failed);
    EXPECT_EQ(refusal, "Cannot create package staging directory");
}

TEST(PackageStore, RemovesWhatTheListShowsAsDamaged) {
    const WorkFolder game;
    const std::string assets = game / "assets", store = PackageStore_Folder(assets);
    // Digits alone are valid pins, and they sort in the order in which the scan is expected to
    // visit them.
    const std::string file(64, '1'), link(64, '2'), lost(64, '3');
    fs::create_directories(store);
    fs::create_directory(game / "kept");
    write(store + "/" + file, "sent");
    fs::create_directory_symlink(game / "kept", store + "/" + link);
    // The target doesn't exist, and a check that follows links would call this entry missing. It
    // must be listed and removed by looking at the link itself.
    fs::create_symlink("nowhere", store + "/" + lost);
    std::vector<std::string> damaged;
    PackageScan scan;
    scan.visit = [&](const InstalledRevisionRecord& record) { damaged.push_back(record.pin); };
    EXPECT_TRUE(PackageStore_Scan(store, scan));
    EXPECT_EQ(damaged, (std::vector{file, link, lost}));
    std::string refusal;
    for (const std::string& pin : damaged) EXPECT_TRUE(PackageStore_RemovePackage(assets, pin, &refusal)) << refusal;
    // The link to `kept` is gone from the store but the folder behind it remains.
    EXPECT_TRUE(fs::is_empty(store) && fs::exists(game / "kept"));
}

TEST(PackageStore, ATrackThatNobodyWaitsForHoldsUpNoInstallation) {
    const ScratchFolder assets;
    const TestPackage source;
    source.writeTo(PackageStore_Folder(assets.path()));
    ASSERT_TRUE(CustomOffline_StartPrepare(assets.path(), source.pin()));
    // Waits for the job without fetching its result, so the finished preparation still occupies
    // its place when the installation is started.
    CustomPackage_AwaitJobs();  // the result stays where it is, as after a quick load in the track selection
    // The inbox is empty, so this tests only that the job is accepted, not that it installs
    // anything.
    EXPECT_TRUE(CustomPackage_StartInboxInstall(assets.path(), source.pin()));
    // The job uses the scratch folder, which is deleted at the end of the test, so it must be
    // stopped before that.
    CustomPackage_StopJobs();
}

TEST(PackageStore, FullDiskLeavesNoPackage) {
    const ScratchFolder assets;
    const auto package = TestPackage().build();
    std::string refusal;
    {
        // The limit holds only inside these braces. The scans and the second staging below need a
        // disk that takes writes again.
        const FullDisk disk(1000);
        EXPECT_EQ(PackageStore_StageIntoInbox(*package, assets.path(), &refusal), Publishing::Failed);
    }
    EXPECT_EQ(refusal, "Package payload write/flush failed");
    EXPECT_TRUE(fs::is_empty(assets / "tracks/packages")) << "the space is needed for saves";
    PackageScan scan;
    // An abandoned half-written package must not appear even as a damaged one, so any visit is a
    // failure.
    scan.visit = [](const InstalledRevisionRecord& record) { ADD_FAILURE() << record.pin; };
    EXPECT_TRUE(PackageStore_Scan(PackageStore_Folder(assets.path()), scan));
    fs::create_directories(assets / "tracks/packages/.pending-x/left by a killed program");
    EXPECT_EQ(PackageStore_StageIntoInbox(*package, assets.path(), &refusal), Publishing::Published) << refusal;
    // The package is the only entry, so staging has also cleared the pending folder that was left
    // there.
    EXPECT_EQ(std::distance(fs::directory_iterator(assets / "tracks/packages"), {}), 1);
    // A file given as the store is an error, unlike a store that doesn't exist, which counts as
    // empty.
    EXPECT_FALSE(PackageStore_Scan(PackageStore_PackageFolder(assets.path(), package->manifest.pin) + "/manifest.json", scan, &refusal));
    EXPECT_EQ(refusal, "Cannot enumerate package store");
}

TEST(PackageStore, WritersDontHarmEachOther) {
    const ScratchFolder assets;
    const auto package = TestPackage().build();
    const std::string& pin = package->manifest.pin;
    PackageScan scan;
    scan.visit = [&](const InstalledRevisionRecord& record) { EXPECT_EQ(record.pin, pin); };
    std::vector<std::thread> copies;
    for (int i = 0; i < 4; ++i)
        copies.emplace_back([&] {
            // All four threads stage, scan and remove the same pin. The results of staging and
            // removal are ignored because another thread may have been faster, but each scan must
            // succeed and may report no other pin.
            for (int round = 0; round < 5; ++round) {
                PackageStore_StageIntoInbox(*package, assets.path());
                EXPECT_TRUE(PackageStore_Scan(PackageStore_Folder(assets.path()), scan));
                PackageStore_RemovePackage(assets.path(), pin);
            }
        });
    for (std::thread& copy : copies) copy.join();
    std::string refusal;
    // Whether the package was there or is published anew doesn't matter here; what counts is that
    // the contest has left nothing that blocks the next writer.
    EXPECT_NE(PackageStore_StageIntoInbox(*package, assets.path(), &refusal), Publishing::Failed) << refusal;
    EXPECT_TRUE(PackageStore_RemovePackage(assets.path(), pin, &refusal)) << refusal;
}

TEST(PackageStore, ScansInTheOrderOfPins) {
    const ScratchFolder assets;
    const std::string store = PackageStore_Folder(assets.path());
    std::vector<InstalledRevisionRecord> records;
    PackageScan scan;
    scan.visit = [&](const InstalledRevisionRecord& record) { records.push_back(record); };
    std::string refusal;
    EXPECT_TRUE(PackageStore_Scan(store, scan, &refusal)) << "no store, no packages";

    const TestPackage source;
    source.writeTo(store);
    // A pin of zeros sorts before the real package, so this damaged entry is expected as
    // records[0].
    write(store + "/" + std::string(64, '0'), "a file");
    // None of these three names is a pin: one has capitals, one is a digit short and one starts
    // with a dot. They are passed over without a record, hence two records and not five.
    for (const std::string& name : {std::string(64, 'A'), std::string(63, 'a'), std::string(".pending-x")}) fs::create_directory(store + "/" + name);
    EXPECT_TRUE(PackageStore_Scan(store, scan, &refusal)) << refusal;
    ASSERT_EQ(records.size(), 2u);
    EXPECT_FALSE(records[0].verified);
    EXPECT_EQ(records[0].verifyError, "Package path is reparse-pointed or has wrong file type");
    EXPECT_TRUE(records[1].verified && records[1].raceReady);
    EXPECT_EQ(records[1].levSha256, source.levSha256());
    EXPECT_GT(records[1].manifestTime, 0);

    // A cancelled scan returns false with an empty text, so the caller can tell it from a failure.
    scan.isCancelled = [] { return true; };
    EXPECT_FALSE(PackageStore_Scan(store, scan, &refusal));
    EXPECT_EQ(refusal, "");
    scan.isCancelled = nullptr;
    for (int i = 0; i < 1100; ++i) {
        // The three zeros and the remaining 61 digits make a valid pin of 64 that sorts near the
        // front. The real package therefore comes after all of these.
        const fs::path folder = store + "/000" + Sha256_Hex(Bytes_Of(std::to_string(i))).substr(3);
        fs::create_directory(folder);
        // Odd numbers get a manifest that is refused and even ones get none, so both kinds of
        // damage count towards the limit.
        if (i % 2) write(folder / "manifest.json", "{}");
    }
    records.clear();
    EXPECT_TRUE(PackageStore_Scan(store, scan, &refusal)) << refusal;
    // The limit applies to damaged packages only, and the scan goes on after reaching it. Stopping
    // there would lose the good package, which comes last.
    ASSERT_EQ(records.size(), std::size_t(MostDamagedPackages) + 1);
    EXPECT_TRUE(records.back().verified) << "what others have sent takes no installed track away";

    int refused = 0;
    scan.filter = [&](const std::string&, const CustomPackageManifest* manifest) {
        // A null manifest tells the filter that it was refused. Returning false keeps the package
        // from being visited.
        refused += !manifest;
        return false;
    };
    // Watches the folder of number 1, which has a refused manifest. The scan above has already
    // read it, so the next three have no reason to open it.
    const OpenedFiles opened(store + "/000" + Sha256_Hex(Bytes_Of("1")).substr(3));
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(PackageStore_Scan(store, scan));
    // Three scans of 1100 damaged folders make 3300 calls, so the filter also sees those beyond
    // the limit on records.
    EXPECT_GT(refused, 3000);
    EXPECT_EQ(opened.count(), 0) << "a refused manifest is read again only when it has changed";
}

TEST(PackageStore, KnowsPackagesOfAnyDate) {
    const ScratchFolder store;
    TestPackage package;
    package.title = "Reproducible Circuit";  // changes the pin, so that no earlier scan has remembered this package
    const std::string manifest = package.writeTo(store.path()) + "/manifest.json";
    constexpr timespec Epoch[2] = {};  // 1970-01-01, a usual date in reproducible archives
    // The modification time becomes zero, the same value as an unset time. The manifest must still
    // be read on the first scan and not be taken for one that is already known.
    ASSERT_EQ(utimensat(AT_FDCWD, manifest.c_str(), Epoch, 0), 0);
    std::string title;
    PackageScan scan;
    scan.visit = [](const InstalledRevisionRecord&) {};
    scan.filter = [&](const std::string&, const CustomPackageManifest* known) {
        // The filter gets the manifest before the package is visited, so the title can be checked
        // although false is returned.
        title = known ? known->title : "refused";
        return false;
    };
    EXPECT_TRUE(PackageStore_Scan(store.path(), scan));
    EXPECT_EQ(title, package.title);
}

// Describes a package as a search would: version, uuid, and the digests and sizes of LEV and VRM.
// The sizes come from the report of a fresh build, so they belong to the same content as the
// digests.
static TrackQuery queryFor(const TestPackage& package) {
    const auto built = package.build();
    return {package.version, package.uuid, package.levSha256(), package.vrmSha256(), built->report.levBytes, built->report.vrmBytes};
}

TEST(PackageStore, FindsTracks) {
    const ScratchFolder assets;
    const std::string store = PackageStore_Folder(assets.path());
    TestPackage one, other;
    // Both packages have the same LEV and VRM, so the uuid alone decides which one is found.
    other.uuid[0] = 'f';
    one.writeTo(store);
    other.writeTo(store);
    TrackQuery query = queryFor(other);
    const auto found = PackageStore_FindMatchingPackage(assets.path(), query);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->uuid, other.uuid);
    EXPECT_EQ(found->levPath, store + "/" + other.pin() + "/original/track.lev");
    query.uuid[0] = 'e';
    EXPECT_FALSE(PackageStore_FindMatchingPackage(assets.path(), query));
    // An empty uuid leaves the choice to version, digests and sizes. The shorter "v1" is matched
    // as the same version.
    query.uuid.clear();
    query.version = "v1";
    EXPECT_TRUE(PackageStore_FindMatchingPackage(assets.path(), query)) << "installed as 1.0.0";
    // One byte more is enough to refuse the package although both digests still match.
    query.levBytes++;
    EXPECT_FALSE(PackageStore_FindMatchingPackage(assets.path(), query));
}

TEST(PackageStore, PrefersPinnedMusic) {
    const ScratchFolder assets;
    const std::string store = PackageStore_Folder(assets.path());
    const TestPackage silent;
    // `loud` has the same LEV and VRM but another uuid and music of its own, so it can serve as a
    // second source for the same track.
    TestPackage loud = silent;
    loud.uuid[0] = 'f';
    loud.add("sca", "a.sca", "own music");
    const std::string folder = silent.writeTo(store);
    const TrackQuery query = queryFor(silent);
    std::string failure;
    EXPECT_FALSE(PackageStore_FindVerifiedMusic(assets.path(), query, true, &failure));
    // Empty text means that there is simply no music; a text is given when something matching
    // turned out to be damaged.
    EXPECT_EQ(failure, "");

    const std::vector<u8> music(100, 7);
    const std::string sha256 = Sha256_Hex(music);
    EXPECT_EQ(PackageStore_PublishRestoredMusic(folder, silent.pin(), music, sha256, 5), MusicPublishing::Published);
    EXPECT_EQ(PackageStore_FindVerifiedMusic(assets.path(), query, true)->path, folder + "/.dedav-music/" + sha256 + ".sca");
    // Restored music isn't part of the pinned files, yet a loaded package offers it as its sound
    // archive, and its media id appears in the record.
    const PackageHolder package = PackageFolder_LoadVerified(folder, silent.pin());
    ASSERT_TRUE(package);
    EXPECT_EQ(package->soundArchive().size(), 100u);
    EXPECT_EQ(PackagePresentation_Read(*package).scaMediaId, 5);

    loud.writeTo(store);
    // With false the other uuid is allowed too, and music that belongs to a package wins over
    // restored music.
    EXPECT_EQ(PackageStore_FindVerifiedMusic(assets.path(), query, false)->sha256, Sha256_Hex(Bytes_Of("own music")));
    write(folder + "/.dedav-music/" + sha256 + ".sca", "damaged");
    // With true `loud` is no substitute, although its music is whole. The damage is reported
    // instead.
    EXPECT_FALSE(PackageStore_FindVerifiedMusic(assets.path(), query, true, &failure));
    EXPECT_EQ(failure, "restored music failed verification");
    EXPECT_TRUE(PackageFolder_LoadVerified(folder, silent.pin())) << "the track itself is whole";
    // Now the track's own file is damaged, so the package as a whole fails and the text differs
    // from that for damaged music.
    write(folder + "/original/track.lev", "damaged");
    EXPECT_FALSE(PackageStore_FindVerifiedMusic(assets.path(), query, true, &failure));
    EXPECT_EQ(failure, "a matching music package failed verification");
}

TEST(PackageMusic, ReplacesOnlyWhatItIsToldTo) {
    const ScratchFolder store;
    const TestPackage source;
    const std::string folder = source.writeTo(store.path()), pin = source.pin();
    const std::vector<u8> one(10, 1), two(10, 2);
    const std::string oneSha = Sha256_Hex(one), twoSha = Sha256_Hex(two);
    // An empty `replaced` permits only a first publication. To exchange music, the caller must
    // name the digest of what is there now.
    const auto publish = [&](const std::vector<u8>& music, i32 id, const std::string& replaced = {}) {
        return PackageStore_PublishRestoredMusic(folder, pin, music, Sha256_Hex(music), id, replaced);
    };
    // Zero isn't a media id, so it is refused before any music is stored.
    EXPECT_EQ(publish(one, 0), MusicPublishing::Refused);
    EXPECT_EQ(publish(one, 1), MusicPublishing::Published);
    EXPECT_EQ(publish(one, 1), MusicPublishing::WasThere);
    EXPECT_EQ(publish(two, 1), MusicPublishing::Refused);
    std::string other;
    EXPECT_EQ(PackageStore_EnsureRestoredMusic(folder, pin, 10, oneSha, 1, other), MusicPresence::Present);
    // The music is the same and only its id differs, so the id is corrected without publishing the
    // bytes again.
    EXPECT_EQ(PackageStore_EnsureRestoredMusic(folder, pin, 10, oneSha, 2, other), MusicPresence::MediaIdUpdated);
    EXPECT_EQ(PackageStore_EnsureRestoredMusic(folder, pin, 10, twoSha, 2, other), MusicPresence::Missing);
    // `other` receives the digest of the music found instead, which is just what the next call
    // needs in order to replace it.
    EXPECT_EQ(other, oneSha);
    EXPECT_EQ(publish(two, 3, other), MusicPublishing::Published);
    // One byte above 1 MiB is refused even though the replaced digest is right.
    EXPECT_EQ(publish(std::vector<u8>((1 << 20) + 1), 1, twoSha), MusicPublishing::Refused);

    const TestPackage loud = TestPackage().add("sca", "a.sca", "own");
    const std::string loudFolder = loud.writeTo(store.path());
    // A package with pinned music takes no restored music, and the refusal comes before a folder
    // for it is made.
    EXPECT_EQ(PackageStore_PublishRestoredMusic(loudFolder, loud.pin(), one, oneSha, 1), MusicPublishing::Refused);
    EXPECT_FALSE(fs::exists(loudFolder + "/.dedav-music"));
}

TEST(BuiltinPackage, NamesMissingFiles) {
    const ScratchFolder assets;
    std::string refusal;
    // Without the track's folder there is nothing to complete, so this succeeds. Once the folder
    // exists, its files are required.
    EXPECT_TRUE(CustomPackage_EnsureBuiltins(assets.path(), &refusal));
    fs::create_directories(assets / "tracks/malgrim-vortex");
    EXPECT_FALSE(CustomPackage_EnsureBuiltins(assets.path(), &refusal));
    EXPECT_EQ(refusal, "malgrim-vortex: missing " + (assets / "tracks/malgrim-vortex/MVortex Arcade All.lev"));
    // The file now exists but is empty, which moves the refusal from the missing name to the size.
    write(assets / "tracks/malgrim-vortex/MVortex Arcade All.lev", "");
    EXPECT_FALSE(CustomPackage_EnsureBuiltins(assets.path(), &refusal));
    EXPECT_EQ(refusal, "malgrim-vortex: unexpected size of " + (assets / "tracks/malgrim-vortex/MVortex Arcade All.lev"));
    EXPECT_FALSE(CustomPackage_EnsureBuiltins("", &refusal));
    EXPECT_EQ(refusal, "malgrim-vortex: no assets directory");
    EXPECT_TRUE(PackageStore_IsBuiltinPackageUuid("65e834d1-1a23-5cda-9f40-015607944855"));
    // The uuid is compared exactly, so the same digits in capitals don't match.
    EXPECT_FALSE(PackageStore_IsBuiltinPackageUuid("65E834D1-1A23-5CDA-9F40-015607944855"));
}
