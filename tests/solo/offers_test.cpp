// Tests how installed tracks get into solo seeds, and what the inbox for tracks refuses.
#include "core/publisher_settings.h"
#include "solo/generate.h"
#include "solo/installed_tracks.h"
#include "solo/relic_pairs.h"
#include "solo/solo_folder.h"
#include "solo/track_list.h"
#include "solo/track_yaml.h"
#include "tests/solo/solo_place.h"
#include "tests/support/https_peer.h"
#include "tests/support/opened_files.h"
#include "tests/tracks/small_level.h"
#include "tests/tracks/store/test_package.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/track_library.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_store.h"

#include <algorithm>

using nlohmann::json;

namespace {

class SoloOffers : public SoloPlace {
protected:
    // Tests point g_knownTracks at arrays in their own bodies. The fixture is destroyed after the
    // body has ended, so the destructor must put the old value back before another test reads
    // those pointers.
    const KnownTracks known = g_knownTracks;
    ~SoloOffers() { g_knownTracks = known; }

    // The uuid comes from the title alone. Two builds of one title therefore count as copies of
    // one package; a test that needs two authors sets another uuid.
    static TestPackage track(const std::string& title, int build = 0) {  // packages with different values of `build` have different files
        TestPackage package;
        package.title = title;
        package.uuid = Uuid_OfUrl("https://tracks.example/" + title);
        package.add("vrm", "original/track.vrm", SmallVrm_Image(640, u16(build), 4, 4));
        return package;
    }
    // Puts the package straight into the store, without the inbox, and returns its pin, which is
    // also how its folder is found.
    static std::string install(const TestPackage& package) {
        package.writeTo(PackageStore_Folder(Assets_GetDir()));
        return package.pin();
    }
    // Sets the time of manifest.json, by which the search tells older installs from newer ones.
    // The hour is counted from now: -2 is two hours ago.
    static void installedAt(const std::string& pin, int hour) {
        const auto time = std::filesystem::file_time_type::clock::now() + std::chrono::hours(hour);
        std::filesystem::last_write_time(PackageStore_PackageFolder(Assets_GetDir(), pin) + "/manifest.json", time);
    }
    // The List Tracks job also publishes the installed packages, so tests call this to bring
    // solo/tracks and solo/needs-laps up to date. As the first track is skipped, names[0] belongs
    // to track 1.
    static std::vector<std::string> search() {  // " ?" stands behind a track that waits for its number of laps
        EXPECT_EQ(finish(SoloGenerate_ListTracks("")), SoloJobState::Done) << Solo_GetJobFailureText();
        std::vector<std::string> names;
        for (i32 i = 1; i < Solo_GetTrackCount(); ++i)  // the first track is Malgrim Vortex
            names.push_back(Solo_GetTrackEntry(i)->displayName + (Solo_GetTrackEntry(i)->needsLaps ? " ?" : ""));
        return names;
    }
    static std::vector<std::string> files(const char* folder) {
        std::vector<std::string> names;
        // A folder that hasn't been made yet counts as empty.
        if (std::filesystem::exists(std::string("solo/") + folder))
            for (const auto& file : std::filesystem::directory_iterator(std::string("solo/") + folder)) names.push_back(file.path().filename());
        // The order in which a directory is read isn't defined, and the tests compare whole lists.
        std::ranges::sort(names);
        return names;
    }
    static bool hasNote(const StorePublication& publication, const std::string& part) {
        return std::ranges::any_of(publication.notes, [&](const std::string& note) { return note.find(part) != note.npos; });
    }
    using Names = std::vector<std::string>;
};

}  // namespace

TEST_F(SoloOffers, TracksWithoutLapsWaitForThePlayersChoice) {
    install(track("Coral Lagoon").addRaceSettings(2));
    install(track("Barley Brow"));
    // Tracks that wait for laps stand behind the others; by name alone, Barley Brow would come
    // first.
    EXPECT_EQ(search(), (Names{"Coral Lagoon", "Barley Brow ?"}));
    EXPECT_FALSE(Solo_GetTrackEntry(2)->levSha256.empty());
    // The call is refused for a track that isn't waiting, so a number from the package can't be
    // replaced this way.
    EXPECT_FALSE(SoloPublish_ApplyChosenLaps(1)) << "it has its own";

    // The choice starts at 3, so one step up gives 4. It isn't yet written to a descriptor; that's
    // done by SoloPublish_ApplyChosenLaps.
    Solo_StepTrackLaps(2, 1);
    search();
    EXPECT_EQ(Solo_GetTrackEntry(2)->laps, 4) << "another search forgets nothing";
    ASSERT_TRUE(SoloPublish_ApplyChosenLaps(2));
    // With its laps applied the track no longer waits, and both are now sorted by name. Its index
    // has changed from 2 to 1, so indices mustn't be kept across a search.
    EXPECT_EQ(search(), (Names{"Barley Brow", "Coral Lagoon"}));
    EXPECT_EQ(SoloFolder_ReadDescriptor("tracks", "barley-brow__1.0.0.json")["laps"], 4);
    // Applying the laps moves the descriptor from needs-laps to tracks, so no second one is left
    // here.
    EXPECT_EQ(files("needs-laps"), Names{});
}

TEST_F(SoloOffers, DamagedAndMissingPackagesAreTold) {
    const std::string pin = install(track("Neon Mile").addRaceSettings(3));
    std::string failure;
    EXPECT_TRUE(Solo_PublishPackageDescriptors(pin, failure)) << failure;
    // Has the form of a pin, but no package of that name is in the store.
    EXPECT_FALSE(Solo_PublishPackageDescriptors(std::string(64, '0'), failure));
    EXPECT_EQ(failure, "Installed package was not found in the shared store");
    // Changes the file behind the back of the manifest, so the package no longer matches its own
    // description.
    WorkFolder::write(PackageStore_PackageFolder(Assets_GetDir(), pin) + "/original/track.vrm", "damaged");
    EXPECT_FALSE(Solo_PublishPackageDescriptors(pin, failure));
    EXPECT_TRUE(failure.ends_with("; reinstall or remove this track")) << failure;
    // The same damage has two results: publishing this package by its pin fails, but a scan of the
    // whole store goes on, puts the reason into the notes and leaves firstFailure empty.
    const StorePublication all = SoloInstalls_Scan(Assets_GetDir());
    EXPECT_EQ(all.firstFailure, "") << "the others can be played";
    EXPECT_TRUE(hasNote(all, "package " + pin + " not published: "));
}

TEST_F(SoloOffers, ADescriptorWithoutFilesIsNoOtherCopy) {
    const std::string name = "neon-mile__1.0.0.json", pin = install(track("Neon Mile").addRaceSettings(3));
    // Takes the very name the package needs. As it lists no files, it can't be told apart as a
    // different build and is replaced; otherwise the package would have to be published under
    // another name.
    WorkFolder::write("solo/tracks/" + name, R"({"display_name": "Neon Mile"})");
    std::string failure;
    EXPECT_TRUE(Solo_PublishPackageDescriptors(pin, failure)) << failure;
    EXPECT_EQ(files("tracks"), Names{name});
    EXPECT_TRUE(SoloFolder_ReadDescriptor("tracks", name).contains("files"));
}

TEST_F(SoloOffers, ADescriptorOfOthersDoesNotMakeTheGameReadWhateverLiesThere) {
    const std::string name = "neon-mile__1.0.0.json", pin = install(track("Neon Mile").addRaceSettings(3)), folder = "assets/tracks/neon-mile/original";
    // Each file has 5 bytes, the length of "level", which is the size that the second round
    // claims.
    for (int i = 0; i < 100; ++i) WorkFolder::write(folder + "/" + std::to_string(i) + ".lev", "level");
    // Makes one file 17 MiB large, so that it matches the size claimed in the first round.
    std::filesystem::resize_file(folder + "/0.lev", 17 << 20);
    // Created after the files have been written, so that the count covers just what the game
    // opens.
    const OpenedFiles opened(folder);
    // In the first round one file has the claimed size but is too large to be opened at all. In
    // the second, 99 files of 5 bytes fit, and at most 20 of them may be opened in the search for
    // the digest.
    for (const auto& [bytes, most] : {std::pair(17 << 20, 0), {5, 20}}) {
        const auto file = [&](const char* role) { return json{{"role", role}, {"sha256", std::string(64, 'a')}, {"bytes", bytes}}; };
        WorkFolder::write("solo/tracks/" + name, json{{"display_name", "Old"}, {"files", {file("lev"), file("vrm")}}}.dump());
        std::string failure;
        EXPECT_TRUE(Solo_PublishPackageDescriptors(pin, failure)) << failure;
        // None of the files has the claimed digest, so the old descriptor gives way to the package
        // in both rounds.
        EXPECT_EQ(SoloFolder_ReadDescriptor("tracks", name)["display_name"], "Neon Mile");
        EXPECT_LE(opened.count(), most) << bytes;
    }
}

TEST_F(SoloOffers, OfSeveralCopiesTheNewestIsOffered) {
    // Same title and uuid but different "vrm" files, so the store holds two pins of one track.
    const std::string old = install(track("Neon Mile", 1).addRaceSettings(3)), fresh = install(track("Neon Mile", 2).addRaceSettings(3));
    installedAt(old, -2);
    installedAt(fresh, -1);
    EXPECT_EQ(search(), Names{"Neon Mile"});
    // Element 1 of "files" is the "vrm" file, in which the builds differ. Building the same
    // package again gives the same digest, and the race settings don't change this file.
    EXPECT_EQ(SoloFolder_ReadDescriptor("tracks", files("tracks").at(0))["files"][1]["sha256"], track("Neon Mile", 2).vrmSha256());
    // Now the old build has the newer time and must replace the other one.
    installedAt(old, 0);
    search();
    ASSERT_EQ(files("tracks").size(), 1u) << "the other one's went";
    EXPECT_EQ(SoloFolder_ReadDescriptor("tracks", files("tracks")[0])["files"][1]["sha256"], track("Neon Mile", 1).vrmSha256());
}

TEST_F(SoloOffers, UnderAFormerKeyATrackIsNoSecondOne) {
    // Says that "mile-road" is a former key of what is now "neon-mile".
    const KnownText aliases[] = {{"mile-road", "neon-mile"}};
    g_knownTracks.aliases = aliases;
    const std::string former = install(track("Mile Road").addRaceSettings(3));
    // Made an hour older, so that the package under today's key is the newest install further
    // down.
    installedAt(former, -1);
    EXPECT_EQ(search(), Names{"Mile Road"});
    const std::string today = install(track("Neon Mile").addRaceSettings(3));
    EXPECT_TRUE(hasNote(SoloInstalls_Scan(Assets_GetDir()), ", which owns it now")) << "seeds of the player may name it";
    // The new package is newer and owns the key, yet the former one stays, because it is already
    // published.
    EXPECT_EQ(search(), Names{"Mile Road"});
    // Without a published descriptor there is nothing to keep, so the time of the install decides
    // and today's package wins.
    std::filesystem::remove_all("solo/tracks");
    // The note shortens the pin to its first 12 characters.
    EXPECT_TRUE(hasNote(SoloInstalls_Scan(Assets_GetDir()), "(package " + today.substr(0, 12) + "), the newest install"));
    EXPECT_EQ(search(), Names{"Neon Mile"});
}

TEST_F(SoloOffers, BuildsOfTwoAuthorsStandBesideEachOther) {
    TestPackage other = track("Neon Mile", 1);
    // Same title, key and version as the other package, but another uuid and other files: two
    // different tracks that would claim the same descriptor name.
    other.uuid = Uuid_OfUrl("https://elsewhere.example/");
    install(track("Neon Mile").addRaceSettings(3));
    install(other.addRaceSettings(3));
    const Names names = search();
    ASSERT_EQ(names.size(), 2u);
    // The names shown must differ as well, or the player couldn't tell the two apart.
    EXPECT_NE(names[0], names[1]);
    EXPECT_EQ(files("tracks").size(), 2u);
}

TEST_F(SoloOffers, CopiesOfTheSameFilesDontTakeTurns) {
    // Unlike in the test above, the build is the same, so both packages hold the same files and
    // only one of them is published.
    TestPackage other = track("Neon Mile");
    other.uuid = Uuid_OfUrl("https://elsewhere.example/");
    install(track("Neon Mile").addRaceSettings(3));
    install(other.addRaceSettings(3));
    // Searches anew and tells by the uuid which of the two packages was chosen. The second call
    // must give the same answer as the first.
    const auto published = [] {
        search();
        return SoloFolder_ReadDescriptor("tracks", "neon-mile__1.0.0.json")["uuid"];
    };
    const json first = published();
    EXPECT_EQ(published(), first);
}

TEST_F(SoloOffers, ATrackThatWasRenamedKeepsItsLaps) {
    install(track("Maple Track"));
    search();
    // No step was made, so the laps are those the choice starts with, which is 3.
    ASSERT_TRUE(SoloPublish_ApplyChosenLaps(1));
    const json before = SoloFolder_ReadDescriptor("tracks", "maple-track__1.0.0.json");
    EXPECT_EQ(before["laps"], 3);
    // The same track under a new key: the uuid stays, and the laps are taken out, as an import
    // wouldn't know the player's choice.
    json after = before;
    after.erase("laps");
    after["id"] = "package/acorn-track/1.0.0";
    after["content_id"] = "acorn-track";
    EXPECT_TRUE(SoloPublish_ImportedTrack("acorn-track", "1.0.0", after.dump(), true));
    // Without laps the imported track has to wait, although the player has already chosen some
    // under the old key.
    EXPECT_EQ(files("needs-laps"), Names{"acorn-track__1.0.0.json"});
    // Finds the old descriptor by key, version and uuid, and gives its laps to the new one. The
    // new descriptor moves to the folder tracks, and the old one is removed, as the next lines
    // check.
    EXPECT_TRUE(SoloPublish_MoveImportedLaps("maple-track", "1.0.0", before["uuid"], "acorn-track", "1.0.0"));
    EXPECT_EQ(files("needs-laps"), Names{});
    EXPECT_EQ(files("tracks"), Names{"acorn-track__1.0.0.json"});
    EXPECT_EQ(SoloFolder_ReadDescriptor("tracks", "acorn-track__1.0.0.json")["laps"], 3);
}

TEST_F(SoloOffers, ARaceTrackBringsItsRelicRace) {
    // Two builds under one key; the second gets its own version, so that the pinned entry can name
    // it as the relic file of the first.
    TestPackage race = track("Neon Mile", 1), relic = track("Neon Mile", 2);
    relic.version = "1.0.1";
    // The pinned entry must match the installed files by digest and size, so both are taken from
    // the packages. `built` is kept because the sizes are read from its report.
    const auto filesOf = [](const TestPackage& package) {
        const auto built = package.build();
        return TrackFilePair{package.levSha256(), package.vrmSha256(), built->report.levBytes, built->report.vrmBytes};
    };
    // The descriptor below shows how the last three targets are used: 300 for sapphire, 200 for
    // gold and 100 for platinum. The 0 in front doesn't appear there.
    const PinnedTrackRevision pinned[] = {
        {.key = "neon-mile", .raceRevision = "1.0.0", .relicRevision = "1.0.1", .race = filesOf(race), .relic = filesOf(relic), .targets = {0, 300, 200, 100}}};
    g_knownTracks.pinned = pinned;
    install(race.addRaceSettings(3));
    install(relic.addRaceSettings(3));
    const StorePublication found = SoloInstalls_Scan(Assets_GetDir());
    // The two packages become one offer: the race track takes in the relic files, and the relic
    // package isn't listed by itself.
    EXPECT_TRUE(hasNote(found, "added the Relic Race file 1.0.1 (built-in mode pair); installed as 1.0.1"));
    EXPECT_TRUE(hasNote(found, "out of Play Solo: it is the Relic Race file of neon-mile 1.0.0"));
    EXPECT_EQ(search(), Names{"Neon Mile"});
    const json descriptor = SoloFolder_ReadDescriptor("tracks", "neon-mile__1.0.0.json");
    EXPECT_EQ(descriptor["relic_targets"], json({{"sapphire", 300}, {"gold", 200}, {"platinum", 100}}));
    EXPECT_EQ(descriptor["relic_files"][1]["sha256"], relic.vrmSha256());
    // The pair is also written to solo/pairs, where the race revision is named.
    EXPECT_EQ(json::parse(WorkFolder::read("solo/pairs/mode-pairs.json"))["relic_only"][0]["race_revision"], "1.0.0");

    std::string message;
    // The relic package can't be exported alone. The export of the race track carries it along by
    // its revision.
    EXPECT_FALSE(SoloYaml_ExportCustomTracks(relic.pin(), true, message));
    EXPECT_TRUE(message.starts_with("This is a Relic Race file."));
    EXPECT_TRUE(SoloYaml_ExportCustomTracks(race.pin(), true, message)) << message;
    // On success the message ends with the path of the file, so the text from the first slash on
    // can be opened.
    EXPECT_EQ(readYaml(message.substr(message.find('/')))[0]["custom_tracks"][0]["relic_revision"], "1.0.1");
}

TEST_F(SoloOffers, SavedLinesCanBeReadByEveryReader) {
    // Contains what has a meaning in YAML, such as ": ", " #", brackets and quotes. The author
    // also has a backslash and U+2028, a line separator that some readers take for the end of a
    // line.
    const std::string title = "Bob's \"Loop\": 100% - [new] {x} #1 \xF0\x9F\x8F\x81", author = "A: \xE2\x80\xA8'B'\\ \xC3\xA9, \xF0\x9F\x98\x80";
    TestPackage package = track(title).addRaceSettings(3);
    package.add("presentation", "metadata/zantro-source.json", json{{"schema_version", 1}, {"provider", "zantro"}, {"author", author}}.dump());
    std::string message;
    ASSERT_TRUE(SoloYaml_ExportCustomTracks(install(package), true, message)) << message;
    const json read = readYaml(message.substr(message.find('/')))[0]["custom_tracks"][0];
    EXPECT_EQ(read["display_name"], title);
    EXPECT_EQ(read["author"], author);
    // Letters and digits are kept in lower case, and each run of other characters becomes one
    // hyphen, with none at the end: "Loop\": 100% - [new]" gives "loop-100-new".
    EXPECT_EQ(read["track_key"], "bob-s-loop-100-new-x-1");
    EXPECT_EQ(read["files"][0]["sha256"], package.levSha256());

    const TestPackage withoutLaps = track("Barley Brow");
    install(withoutLaps);
    EXPECT_FALSE(SoloYaml_ExportCustomTracks(withoutLaps.pin(), true, message));
    EXPECT_TRUE(message.starts_with("This copy has no lap count for export."));
    search();
    // A track that waits for laps stands at the end of the list, here at index 2 behind Malgrim
    // Vortex and the track exported above.
    ASSERT_TRUE(SoloPublish_ApplyChosenLaps(Solo_GetTrackCount() - 1));
    // The package itself hasn't changed; the export takes the laps that the player has chosen.
    EXPECT_TRUE(SoloYaml_ExportCustomTracks(withoutLaps.pin(), true, message)) << message;
}

TEST_F(SoloOffers, ASilentTrackRegistryHoldsNobodyUp) {
    // Declared before `silent`, whose handler refers to it, so it is destroyed after it.
    std::atomic<bool> isOver = false;
    HttpsPeer silent(std::string(Publisher::RawFileHost), [&](const std::string&, const HttpsPeer::Send&) {
        // Blocks as long as the value is false, so the request is accepted but gets no answer.
        isOver.wait(false);
        return false;
    });
    silent.serve(std::string(Publisher::RawFileHost));
    // Drops what earlier tests may have fetched, so that the registry has to be asked again.
    TrackRegistry_Forget();
    install(track("Neon Mile").addRaceSettings(3));
    EXPECT_EQ(search(), Names{"Neon Mile"});
    EXPECT_EQ(TrackRegistry_GetStatus().state, ListState::Checking) << "it still hopes";
    // Stops the waiting job while the peer is still silent, so stopping doesn't depend on an
    // answer either.
    Jobs_StopAll();
    // Must be set before notify_all: a handler that is woken while the value is still false goes
    // on waiting, and the peer couldn't finish.
    isOver = true;
    isOver.notify_all();
    TrackRegistry_Forget();
}

TEST_F(SoloOffers, WhatWasInstalledLaterIsPublishedInTheBackground) {
    install(track("Neon Mile").addRaceSettings(3));
    SoloPublish_RequestStorePublication();
    std::string failure;
    EXPECT_EQ(Solo_TakePublicationResult(failure), PublicationResult::Running);
    EXPECT_TRUE(wait([] { return !Solo_IsDescriptorPublicationPending(); }));
    // Taking the result also clears it, so the next call gives None and a caller sees each result
    // once.
    EXPECT_EQ(Solo_TakePublicationResult(failure), PublicationResult::Done) << failure;
    EXPECT_EQ(Solo_TakePublicationResult(failure), PublicationResult::None);
    EXPECT_EQ(files("tracks"), Names{"neon-mile__1.0.0.json"});

    // Replaces the folder by a link. The target is read from the folder solo, so "../elsewhere"
    // lies beside it.
    std::filesystem::remove_all("solo/tracks");
    WorkFolder::write("elsewhere/neon-mile__1.0.0.json", "{}");
    std::filesystem::create_directory_symlink("../elsewhere", "solo/tracks");
    TrackLibrary_Pump(true);  // starts a search for installed tracks, which also offers them to Play Solo
    // Waits for a status as well as for the end of the search, because the failure is read from
    // that text.
    EXPECT_TRUE(wait([] { return !TrackLibrary_Pump(false) && !TrackLibrary_Status().empty(); }));
    const std::string status = TrackLibrary_Status();
    EXPECT_TRUE(status.starts_with("Play Solo publication failed: ") && status.ends_with("solo/tracks is a link; make it a normal folder")) << status;
    // The file behind the link has the very name the track would get, and it must not be
    // overwritten.
    EXPECT_EQ(WorkFolder::read("elsewhere/neon-mile__1.0.0.json"), "{}");
}

TEST_F(SoloOffers, WhatTheInboxRefusesIsToldWhateverElseComesFromIt) {
    const std::string inbox = Assets_GetDir() + "/tracks/inbox";
    // Three good packages arrive along with the damaged one; all three must get into the store.
    for (const char* const title : {"Coral Lagoon", "Barley Brow", "Neon Mile"}) track(title).writeTo(inbox);
    const std::string damaged = track("Maple Circuit").writeTo(inbox);
    // The new content has 5 bytes, so its size no longer agrees with the manifest.
    WorkFolder::write(damaged + "/original/track.vrm", "other");
    // Starts a search by Pump(true), then pumps until nothing is left to do. The status then
    // belongs to this visit.
    const auto statusOfVisit = [] {
        TrackLibrary_Pump(true);
        EXPECT_TRUE(wait([] { return !TrackLibrary_Pump(false); }));
        return TrackLibrary_Status();
    };
    // The folder is named by the package's pin, so the last part of its path is the pin.
    const std::string pin = damaged.substr(damaged.rfind('/') + 1);
    EXPECT_EQ(statusOfVisit(), "assets/tracks/inbox/" + pin +
                                   " (Maple Circuit): Missing, duplicate or incorrectly sized package input (original/track.vrm). "
                                   "Write into manifest.json what wc -c prints for this file");
    EXPECT_EQ(search().size(), 3u);
    std::filesystem::rename(damaged, inbox + "/my-track");
    EXPECT_TRUE(statusOfVisit().starts_with("assets/tracks/inbox/my-track: Missing, duplicate")) << "its cure changes the right name";
    std::filesystem::remove_all(inbox + "/my-track");
    // This package is intact; just the name of its folder is wrong. So the status gives the name
    // it must have.
    std::filesystem::rename(track("Maple Circuit").writeTo(inbox), inbox + "/my-track");
    EXPECT_EQ(statusOfVisit(), "assets/tracks/inbox/my-track: its name must be the package's digest. Rename the folder to " + pin);

    std::filesystem::create_directories(inbox + "/outer");
    // Puts a good package one level too deep, where it must be told and not passed over.
    std::filesystem::rename(inbox + "/my-track", inbox + "/outer/inner");
    // Two kinds of these files aren't refused: notes.txt, and the pair My.XDELTA and
    // My.vekpack.json, whose names belong together even with the ending in capitals. The names
    // with "../import/" land in the folder beside the inbox.
    for (const char* const name : {"Maple.Zip", "night.xdelta", "track.lev", "notes.txt", "empty/x", "racer/racer.json", "../import/My.XDELTA",
                                   "../import/My.vekpack.json", "../import/deep/a.xdelta", "../import/odd.vekpack.json", "../import/old.ppf"})
        WorkFolder::write(inbox + '/' + name, "x");
    // writeTo is given the parent of the inbox here, so the package ends up next to it.
    std::filesystem::rename(track("Dune Run").writeTo(inbox + "/.."), inbox + "/../beside");
    statusOfVisit();
    // In the order in which they are told: first the inbox, then the import folder, then what lies
    // beside them. Within a folder the names are sorted by their bytes, so the capital M of
    // "Maple.Zip" comes before "empty".
    const std::pair<const char*, const char*> expected[] = {{"Maple.Zip", "Unpack it"},
                                                            {"empty", "manifest.json is missing"},
                                                            {"night.xdelta", "Move it to assets/tracks/import"},
                                                            {"outer", "Move \"inner\" up into assets/tracks/inbox"},
                                                            {"racer", "Move the folder to assets/racers"},
                                                            {"track.lev", "need a folder of their own"},
                                                            {"deep", "Move \"a.xdelta\" up into assets/tracks/import"},
                                                            {"odd.vekpack.json", "no patch of that name"},
                                                            {"old.ppf", "made by xdelta3"},
                                                            {"beside", "it lies beside the inbox"}};
    // Must end the test on a difference, as the loop uses the index for both lists.
    ASSERT_EQ(TrackLibrary_Refused().size(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i) {
        const RefusedFile& file = TrackLibrary_Refused()[i];
        EXPECT_TRUE(file.name() == expected[i].first && file.why().find(expected[i].second) != std::string::npos) << file.text();
        // The path shown begins with "assets", which is replaced by the real folder:
        // "assets/tracks/inbox/empty" becomes "/tracks/inbox/empty" behind Assets_GetDir().
        // Clearing these away leaves nothing to tell for the last visit.
        std::filesystem::remove_all(Assets_GetDir() + file.path().substr(file.path().find('/')));
    }
    track("Maple Circuit").writeTo(inbox);
    // The same package has the same pin, so `damaged` is again the path of the folder just
    // written, this time with intact files.
    std::filesystem::rename(damaged, inbox + "/my-track");
    std::filesystem::rename(inbox + "/my-track", inbox + "/removed-track");
    // The same content was refused above under the name "my-track"; a folder called
    // "removed-track" is passed over without a word.
    EXPECT_EQ(statusOfVisit(), "");
}
