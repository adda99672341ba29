// Tests how the custom tracks of a seed are found, downloaded and used.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/needed_downloads.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/seed_track.h"
#include "core/files.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "core/publisher_settings.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/game_state.h"
#include "game/world/race/track_names.h"
#include "psx/disc/assets.h"
#include "tests/ap/contract/seed_files.h"
#include "tests/ap/runtime/seeded_game.h"
#include "tests/support/made_tracks.h"
#include "tracks/registry/consent.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/active_track.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_draft.h"
#include "tracks/store/package_music.h"
#include "tracks/store/package_store.h"

#include <filesystem>
#include <fstream>
#include <set>

extern const ApFeature ApNeededTracks, ApNeededDownloads;

namespace {
// Puts a seed with custom tracks into the room and their files at a made-up download service. The
// lists of tracks and consents and the running jobs are shared by the whole program, so they are
// forgotten before and after each test.
class NeededTracksTest : public SeededGame {
protected:
    PublisherPeers peers;
    std::vector<PeerTrack> tracks;

    // The seed first takes over the hashes of the files, as these pin what may be installed, and
    // is seated afterwards. The registry and the consent list come last because they are made from
    // all the tracks.
    void seatTracks(int count) {
        made = seed::Make({.tracks = 0, .customTracks = count});
        for (int i = 0; i < count; ++i) {
            seed::UseFiles(made, i, MadeTracks()[std::size_t(i)]->report);
            tracks.push_back(MadeTrack_AtTheService(i));
            tracks.back().publish(peers);
        }
        seed::Seat(room, made, seed::Place(made));
        peers.putRegistry(MadeTracks_Registry(tracks));
        peers.putConsent(MadeTracks_Consent(tracks));
    }
    // Needed after a change to `made`: the room still holds the slot as it was seated before. Must
    // run before the client joins.
    void seatAgain() {
        room.slots.clear();
        seed::Seat(room, made, seed::Place(made));
    }
    // Checks and downloads only advance in the frames of these two features, so each look at the
    // condition runs one frame of both.
    template <class Done> static bool run(Done done) {
        return until([&] {
            ApNeededTracks.frame(Game());
            ApNeededDownloads.frame(Game());
            return done();
        });
    }
    // Relies on the order of ListState: everything after Checking is a final answer, be it good or
    // bad.
    static bool isSettled() {
        return NeededTracks_AreChecked() && TrackRegistry_GetStatus().state > ListState::Checking && Consent_GetState().state > ListState::Checking;
    }
    static void putThere(int track, const char* name, const std::vector<u8>& data) {  // as if the player had copied the file there
        const std::filesystem::path original = Assets_GetDir() + "/tracks/made-track-" + std::to_string(track) + "/original";
        std::filesystem::create_directories(original);
        std::ofstream(original / name, std::ios::binary).write(reinterpret_cast<const char*>(data.data()), std::streamsize(data.size()));
    }
    // Counts the packages in the store. The folder doesn't exist before something was installed,
    // which counts as 0.
    static std::ptrdiff_t installed() {
        const std::filesystem::path packages = Assets_GetDir() + "/tracks/packages";
        return std::filesystem::exists(packages) ? std::distance(std::filesystem::directory_iterator(packages), {}) : 0;
    }
    static void forgetLists() {
        // The jobs are stopped first, so that none of them still works on a list that is being
        // forgotten.
        Jobs_StopAll();
        TrackRegistry_Forget();
        Consent_Forget();
    }
    NeededTracksTest() { forgetLists(); }
    ~NeededTracksTest() override {
        SeedTrack_Leave();
        forgetLists();
    }
};
}  // namespace

TEST_F(NeededTracksTest, AreDownloadedAndRaced) {
    seatTracks(3);
    join();
    // The files of track 0 lie in the folder of track 1. They don't have the pinned hashes, so
    // they must neither make track 1 ready nor get in the way of its download.
    putThere(1, "other.lev", tracks[0].lev);
    putThere(1, "other.vrm", tracks[0].vrm);
    ASSERT_TRUE(run(isSettled));
    EXPECT_EQ(NeededTracks_CountReady(), 0);
    EXPECT_EQ(SeedTrack_Seat(0, ids::TrackMode::Trophy), -1) << "nothing is here";
    ASSERT_TRUE(run(isSettled));
    const SeedDownloadPlan plan = SeedTracks_Plan();
    EXPECT_EQ(plan.count, 3) << plan.text;
    ASSERT_TRUE(SeedTracks_StartInstall()) << SeedTracks_InstallText();
    ASSERT_TRUE(run([] { return !SeedTracks_IsInstalling(); }));
    EXPECT_EQ(SeedTracks_InstallText(), "Installed 3. Files verified. Ready: 3 / 3.");
    EXPECT_EQ(SeedTrack_Seat(2, ids::TrackMode::Trophy), CustomTrackHost);
    // Compares the hash, since all custom tracks are seated in the same host level and its number
    // doesn't tell them apart.
    EXPECT_EQ(ActiveTrack_Package()->report.levSha256, MadeTracks()[2]->report.levSha256);

    EXPECT_EQ(SeedTrack_Seat(1, ids::TrackMode::Trophy), CustomTrackHost) << "the files of another track lie in its folder";
    EXPECT_EQ(ActiveTrack_Laps(), 5);
    EXPECT_STREQ(CustomTrack_CurrentTitle(), ContentPlan_GetEntryRecord(1)->displayName.c_str());
    PlanEncounter boss;
    boss.packageIndex = 1;
    EXPECT_EQ(RaceEntry_LevelOfBoss(boss), CustomTrackHost);
    EXPECT_EQ(ActiveTrack_Laps(), 3) << "bosses race over three, wherever they are";
}

TEST_F(NeededTracksTest, OtherFilesThanThePinnedOnesAreNotInstalled) {
    seatTracks(2);
    // A single changed bit keeps the size but not the hash, which was pinned when the seed was
    // seated. The service has to publish the file anew to deliver the changed one.
    tracks[1].vrm[100] ^= 1;
    tracks[1].publish(peers);
    join();
    ASSERT_TRUE(run(isSettled));
    ASSERT_TRUE(SeedTracks_StartInstall()) << SeedTracks_InstallText();
    ASSERT_TRUE(run([] { return !SeedTracks_IsInstalling(); }));
    // The tracks are installed one after the other. The first was complete before the second
    // failed, and it stays.
    EXPECT_NE(SeedTracks_InstallText().find("does not match the pinned file. Nothing was installed. Installed 1 before it. Ready: 1 / 2."), std::string::npos)
        << SeedTracks_InstallText();
    EXPECT_EQ(installed(), 1);
    EXPECT_EQ(SeedTrack_Seat(1, ids::TrackMode::Trophy), -1);
}

TEST_F(NeededTracksTest, AnotherRoomStopsTheRest) {
    seatTracks(3);
    join();
    ASSERT_TRUE(run(isSettled));
    ASSERT_TRUE(SeedTracks_StartInstall()) << SeedTracks_InstallText();
    // Waits for the first package, so that the change of the room falls into the middle of the
    // installation.
    ASSERT_TRUE(run([&] { return installed() > 0; }));
    // The old session ends before the room gets its new name and a new server, so the client meets
    // the other room as a fresh connection.
    ApSession_Teardown();
    room.seed = "another room";
    server.emplace(room);
    ApSession_Reconnect(server->address(), "Player", "");
    ASSERT_TRUE(run([] { return !SeedTracks_IsInstalling(); }));
    EXPECT_EQ(SeedTracks_InstallText(), "The room changed. Install stopped.");
    EXPECT_LT(installed(), 3);
    ASSERT_TRUE(run(isSettled));
    // One request for each room: the list of the first room isn't used for the second.
    EXPECT_EQ(peers.asked(std::string(Publisher::RegistryPath) + "consent.json"), 2) << "authors may have changed their minds";
}

// after a rescan, the page of the seed's tracks waits for this check, also if the seed needs only Malgrim Vortex
TEST_F(NeededTracksTest, SeedWithoutTracksIsCheckedToo) {
    seatTracks(0);
    join();
    EXPECT_TRUE(run(NeededTracks_AreChecked));
}

TEST_F(NeededTracksTest, FilesThatThePlayerPutsThereAreTaken) {
    seatTracks(1);
    // The plan is changed as text. Each hyphen goes in after the four letters of \"Made\", which
    // breaks up the title, so the search can't find the same place again and the loop ends.
    std::string plan = made.plan().dump();
    // puts a soft hyphen into the track's title: a character that no package's title may have
    for (std::size_t at = 0; (at = plan.find("Made Track 0", at)) != plan.npos;) plan.insert(at += 4, "\u00AD");
    made.plan() = nlohmann::json::parse(plan);
    seatAgain();
    join();
    ASSERT_TRUE(run(isSettled));
    putThere(0, "mine.lev", tracks[0].lev);
    // The files came after the last check, so a new one has to be asked for before they are
    // noticed.
    NeededTracks_Check();
    ASSERT_TRUE(run(isSettled));
    // A track needs both of its files. With only one of them it isn't taken as ready.
    EXPECT_EQ(NeededTracks_Get()[0].state, ManagerState::MissingFiles);
    putThere(0, "mine.vrm", tracks[0].vrm);
    NeededTracks_Check();
    ASSERT_TRUE(run(isSettled));
    EXPECT_TRUE(SeedTrack_IsReady(0)) << NeededTracks_Get()[0].message;
    EXPECT_EQ(SeedTrack_Seat(0, ids::TrackMode::Trophy), CustomTrackHost);
}

TEST_F(NeededTracksTest, MusicMayComeWithAnotherPackageOfTheSameFiles) {
    seatTracks(1);
    join();
    const VerifiedPackage& track = *MadeTracks()[0];
    const std::vector<u8> music(100, 7);
    const std::string folder = PackageStore_Folder(std::filesystem::absolute(Assets_GetDir()).lexically_normal().string());
    std::filesystem::create_directories(folder);
    // This package gets the music below. It has the same track files as the silent one and differs
    // in its id and name.
    PackageStore_PublishVerified(track, folder);
    const Bytes lev = track.file("lev"), vrm = track.file("vrm");
    const std::string& pin = track.manifest.pin;
    std::string silent;
    // The race uses the package with the higher pin, so this loop tries ids until the silent package has the higher one.
    for (char digit = '0'; silent < pin; ++digit) {
        // Only the last digit of the id changes from one attempt to the next, which is enough to
        // give the package another pin.
        PackageDraft draft({lev.begin(), lev.end()}, "track.lev", {vrm.begin(), vrm.end()}, "track.vrm");
        const PackageHolder package = draft.build(std::string("12345678-9abc-4def-8123-456789abcde") + digit, track.manifest.version, "Silent");
        silent = package->manifest.pin;
        // Attempts with a lower pin are thrown away, so the store holds just two packages of these
        // files.
        if (silent > pin) PackageStore_PublishVerified(*package, folder);
    }
    // The music goes to the package with the lower pin, which the race doesn't use.
    ASSERT_EQ(PackageStore_PublishRestoredMusic(folder + "/" + pin, pin, music, Sha256_Hex(music), 5), MusicPublishing::Published);
    ASSERT_TRUE(run(NeededTracks_AreChecked));
    ASSERT_EQ(SeedTrack_Seat(0, ids::TrackMode::Trophy), CustomTrackHost);
    // The race uses the silent package but plays the 100 bytes that came with the other one.
    EXPECT_EQ(ActiveTrack_Package()->manifest.pin, silent);
    EXPECT_EQ(ActiveTrack_Package()->soundArchive().size(), music.size());
}

TEST_F(NeededTracksTest, WhatTheSeedClaimsOfATrackMustBeTrue) {
    seatTracks(1);
    // Only the claim is changed. The files are the pinned ones and get installed below, so nothing
    // but the number 99 can make the track unsupported.
    made.plan()["packages"][0]["capabilities"]["checkpoints"] = 99;
    seatAgain();
    join();
    const std::string folder = Assets_GetDir() + "/tracks/packages";
    std::filesystem::create_directories(folder);
    PackageStore_PublishVerified(*MadeTracks()[0], std::filesystem::absolute(folder).lexically_normal().string());
    ASSERT_TRUE(run(isSettled));
    EXPECT_EQ(NeededTracks_Get()[0].state, ManagerState::Unsupported);
    EXPECT_NE(NeededTracks_Get()[0].message.find("says checkpoints is 99, but the files have 38 restart points"), std::string::npos);
    EXPECT_EQ(SeedTrack_Seat(0, ids::TrackMode::Trophy), -1);
}

TEST_F(NeededTracksTest, OtherNamesForTheSameFilesAreNotKept) {
    seatTracks(2);
    // Every round starts from this text, because after a replacement the old name would no longer
    // be found.
    const std::string slotData = made.slotData.dump();
    const std::string folder = PackageStore_Folder(std::filesystem::absolute(Assets_GetDir()).lexically_normal().string());
    std::filesystem::create_directories(folder);
    for (int i = 0; i < 2; ++i) PackageStore_PublishVerified(*MadeTracks()[std::size_t(i)], folder);
    const std::string name = "made-track-";
    std::set<std::string> first, last;
    const auto listNames = [](std::set<std::string>& names) {
        for (const auto& file : std::filesystem::directory_iterator("solo/tracks")) names.insert(file.path().filename().string());
    };
    // Each round joins with the same files under other names, and \"one-\" comes back after
    // \"two-\" as when a player returns to an earlier seed.
    for (const std::string key : {"one-", "two-", "one-", "three-"}) {
        std::string other = slotData;
        for (std::size_t at = 0; (at = other.find(name, at)) != other.npos; at += key.size()) other.replace(at, name.size(), key);
        made.slotData = nlohmann::json::parse(other);
        seatAgain();
        join();
        ASSERT_TRUE(run(NeededTracks_AreChecked));
        ASSERT_EQ(NeededTracks_CountReady(), 2) << key;
        EXPECT_TRUE(NeededTracks_IsPublished(0) && NeededTracks_IsPublished(1)) << key;
        // The first round fills `first`. The later ones all add to `last`, which is never emptied,
        // so a name left over from any of them would make the two sets differ.
        listNames(first.empty() ? first : last);
    }
    EXPECT_EQ(first.size(), 2u);
    EXPECT_EQ(last, first);
}

TEST_F(NeededTracksTest, MalgrimVortexComesWithTheProgram) {
    made = seed::Make({.tracks = 1, .vortex = true});
    seed::Seat(room, made, seed::Place(made));
    join();
    // The venue's files aren't there yet, but its row is listed already, so the player can see
    // what is missing.
    EXPECT_EQ(SeedTrack_SeatVenue(ids::TrackMode::Trophy), -1);
    ASSERT_EQ(SeedTracks_Rows().size(), 1u);
    EXPECT_FALSE(SeedTracks_Rows()[0].check.isReady());

    const std::string folder = Assets_GetDir() + "/tracks/malgrim-vortex/";
    std::filesystem::create_directories(folder);
    std::vector<KnownPair> pairs;
    for (const char* name : {"MVortex Arcade All", "MVortex Relic"}) {
        // The number of pairs so far is the index of the next made track: 0 for the arcade files
        // and 1 for the relic files.
        const VerifiedPackage& package = *MadeTracks()[pairs.size()];
        pairs.push_back({package.report.levSha256, package.report.vrmSha256});
        for (const char* role : {"lev", "vrm"}) File_WriteWhole(folder + name + "." + role, package.file(role));
    }
    File_WriteWhole(folder + "MVortex Arcade All.sca", SmallSca());
    // The made files stand in for the real ones, so their hashes have to be the known ones before
    // the check. The list is global and is emptied again at the end.
    g_knownTracks.venuePairs = pairs;
    NeededTracks_Check();  // as when the player asks for a rescan
    EXPECT_TRUE(SeedTrack_IsVenueReady());
    EXPECT_TRUE(SeedTracks_Rows()[0].check.isReady());
    EXPECT_EQ(SeedTrack_SeatVenue(ids::TrackMode::Relic), ids::Level::ZyroxOutpost);
    // A relic race takes the second pair of files.
    EXPECT_EQ(ActiveTrack_Package()->report.levSha256, pairs[1].levSha256);
    // There is only one sound archive, and it lies beside the arcade files. The relic race has to
    // use it as well.
    EXPECT_EQ(ActiveTrack_Package()->soundArchive().size(), SmallSca().size());
    g_knownTracks.venuePairs = {};
}
