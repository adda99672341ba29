// Tests the import of tracks from disc patches.
#include "ap/contract/location_catalogue.h"
#include "core/digest.h"
#include "core/job.h"
#include "core/refusal.h"
#include "game/engine/formats/level_format.h"
#include "psx/disc/assets.h"
#include "tests/support/full_disk.h"
#include "tests/support/work_folder.h"
#include "tests/tracks/import/small_disc.h"
#include "tests/tracks/small_level.h"
#include "tracks/import/import_folder.h"
#include "tracks/import/import_jobs.h"
#include "tracks/import/patch_scan.h"
#include "tracks/import/scan_rows.h"
#include "tracks/import/track_package.h"
#include "tracks/refused_file.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>
#include <thread>

namespace fs = std::filesystem;

// Puts the number into one header field, so levels with different numbers differ in bytes and
// digest but are otherwise alike. The same number gives the same bytes, which lets a test name the
// expected digest or size without keeping the file.
static ByteString levelOf(int number) {
    SmallLevel level;
    level.put(u32(offsetof(LevelHeader, start)), i16(number));
    return level.file();
}
static ByteString texturesOf(u16 number) { return SmallVrm_Image(number, 0, 16, 16); }
static ByteString textOf(const std::string& text) { return {text.begin(), text.end()}; }

// Rounds the size up to the next multiple of 2048 with zeros: 3000 bytes become 4096, while 0 and
// 4096 stay as they are.
static void padToSector(ByteString& file) { file.resize((file.size() + 2047) / 2048 * 2048); }

// Level, pointer map and textures in one file, each from a new sector on.
static ByteString levelFileOf(int number, u16 textures) {
    const ByteString compact = SmallDisc_Compact(levelOf(number));
    // The compact form keeps the level's leading size word and its payload unchanged, so the
    // pointer map starts 4 bytes behind the payload's size.
    const auto map = compact.begin() + SmallLevel::Size + 4;
    ByteString file(compact.begin(), map);
    // Four zero bytes take the place where the map's first word stood. The map itself follows from
    // the next sector on.
    file.resize(file.size() + 4);
    padToSector(file);
    file.insert(file.end(), map, compact.end());
    padToSector(file);
    const ByteString vrm = texturesOf(textures);
    file.insert(file.end(), vrm.begin(), vrm.end());
    return file;
}

class PatchScans : public testing::Test {
protected:
    PatchScans() {
        const ByteString filler(3000, 'f');
        // Tests rely on these positions: levels are entries 1, 3 and 9. Entries 0 and 2 hold the
        // textures for 1 and 3, but entry 8, before the last level, is filler. A test that wants
        // level 9 to be a track has to put textures into entry 8 too.
        retail.archive = {texturesOf(0), levelOf(1), texturesOf(1), levelOf(2), filler, filler, filler, filler, filler, levelOf(3)};
        retail.files = {{"SCUS_908.17", textOf("code")}, {"XA/MUSIC.XA", ByteString(9000, 'm')}, {"READ.ME", textOf("old")}};
        // Tests change only this copy. The retail disc stays as it was saved, so the patch
        // contains just what the test altered.
        patched = retail;
        // This relative path and the paths made with "folder /" below must name the same place, so
        // the work folder has to be the current one.
        fs::create_directories("assets/tracks/import");
        Paths_SetFolderTrimmed(fs::current_path().string());
        disc = folder / "disc.bin";
        patch = folder / "assets/tracks/import/My_pack-v1.2.xdelta";
        saveDisc();
    }
    // Both settings are global and would otherwise reach the tests that run later in the same
    // process.
    ~PatchScans() {
        g_knownTracks.retailDiscSha256 = {};
        Paths_SetFolderTrimmed(".");
    }

    // Writes the unpatched disc and declares its digest to be the retail one. Without that, each
    // scan would be refused for the wrong disc.
    void saveDisc() {
        retail.save(disc);
        const ByteString image = retail.image();
        discSha256 = Sha256_Hex(image);
        g_knownTracks.retailDiscSha256 = discSha256;
    }
    // Replaces the patch file with one made from the present difference between both discs, so a
    // test can change the patched disc and scan again. Tests that write their own bytes to the
    // patch file call scanFile instead.
    std::shared_ptr<ScanReport> scan() {
        SmallDisc_Write(patch, SmallDisc_Patch(retail, patched));
        return scanFile();
    }
    std::shared_ptr<ScanReport> scanFile() { return XdeltaImport_RunScan({patch, disc, assets, std::make_shared<std::atomic<i32>>()}); }
    // Gives the message of a failed scan, or an empty text if the scan succeeds. Since callers
    // expect certain words, an unexpected success fails them as well.
    std::string refusal() {
        try {
            scanFile();
        } catch (const std::exception& failure) { return failure.what(); }
        return "";
    }
    // The number in each choice is a row of the report's candidates, not a slot. The optional text
    // beside it is the title that the player gives.
    InstallOutcome install(const std::shared_ptr<ScanReport>& report, std::vector<InstallChoice> choices, int targets = ImportPackages) {
        return XdeltaImport_RunInstall({report, std::move(choices), patch, assets, targets});
    }
    std::vector<std::string> leftovers() const {  // temporary files of scans
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(fs::path(assets) / "tracks"))
            if (entry.path().filename().string()[0] == '.') names.push_back(entry.path().filename());
        return names;
    }

    // Has to stay before the assets member, whose initializer uses it: members are initialized in
    // the order of their declaration.
    WorkFolder folder;
    SmallDisc retail, patched;
    std::string disc, patch, discSha256, assets = folder / "assets";
};

// One line for each row, with the race modes if it can be chosen and otherwise the reason why not.
// Comparing the whole text also checks the order of the rows and that there are no others.
static std::string rowsOf(const ScanReport& report) {
    std::string text;
    for (const ScanCandidate& row : report.candidates)
        text += std::to_string(row.slot) + " " + row.label + ": " + (row.isOfferable() ? row.modes : row.message) + "\n";
    return text;
}

TEST_F(PatchScans, ChangedLevelsAreFoundWhereverTheyLie) {
    // Puts the folders behind the files, so the contents go by before any name is known. That is
    // why two passes are expected below.
    patched.hasFoldersLast = true;
    patched.archive[1] = levelOf(11);
    patched.archive[3] = SmallDisc_Compact(levelOf(12));
    patched.archive[5] = levelOf(13);
    patched.archive[6] = texturesOf(6);  // textures behind their level, not before it as in the game's own archive
    patched.archive[8] = ByteString(700, 'x');
    // A level outside the archive, with its textures in the same file. It has no archive number,
    // and its row shows slot 65537 instead.
    patched.files["NEW/TRACK.LEV"] = levelFileOf(14, 7);
    patched.files["SCUS_908.17"] = textOf("Code");
    patched.files.erase("READ.ME");
    const auto report = scan();
    // Numbers in the labels count the tracks found, not the slots: the level in entry 5 is track
    // 3.
    EXPECT_EQ(rowsOf(*report), "1 My pack track 1: Race TT Arcade\n"
                               "3 My pack track 2: Race TT Arcade\n"
                               "5 My pack track 3: Race TT Arcade\n"
                               "65537 My pack track 4: Race TT Arcade\n"
                               "-1 Game code (SCUS_908.17): Code does not run in this client\n"
                               "-1 Other changed files (2): Not track content\n");
    EXPECT_EQ(report->passes, 2);
    EXPECT_EQ(leftovers(), std::vector<std::string>());
    // Reads the level digest from the built package, so it tells what would be installed and not
    // what lay on the disc.
    const auto levOf = [&](std::size_t row) { return report->candidates[row].track.package->report.levSha256; };
    EXPECT_EQ(levOf(0), Sha256_Hex(levelOf(11)));
    EXPECT_NE(levOf(1), Sha256_Hex(patched.archive[3]));  // the level's compact pointer map was converted to a plain one
}

TEST_F(PatchScans, WhatIsNoTrackTellsWhy) {
    SmallLevel arena, stray;
    // No checkpoints, together with the model id set next, gives a level that is recognized as an
    // arena. It gets a row and a track number, but cannot be chosen.
    arena.put(u32(offsetof(LevelHeader, checkpointCount)), 0u);
    arena.put(SmallLevel::Model + u32(offsetof(ModelRecord, id)), i16(96));
    patched.archive[1] = arena.file();
    patched.archive[3] = levelOf(11);
    patched.archive[9] = SmallDisc_Compact(levelOf(12));  // the entry before this level has no textures
    // The archive had entries 0 to 9, so these textures become entry 10 and the level after them
    // entry 11. Both equal entries 2 and 3, which makes the later pair a duplicate.
    patched.archive.push_back(texturesOf(1));
    patched.archive.push_back(levelOf(11));
    ByteString damaged = SmallDisc_Compact(levelOf(13));
    // Steps in the compact map take two bytes or more, so removing the last byte leaves one
    // incomplete. This level becomes entry 12, behind another level instead of textures, yet the
    // report names the broken map.
    damaged.pop_back();
    patched.archive.push_back(damaged);
    // Rows for levels that became tracks come first, even those that cannot be chosen. Levels that
    // could not be used follow, so entry 9 stands after entry 11.
    EXPECT_EQ(rowsOf(*scan()), "1 My pack track 1: Arena: not supported yet\n"
                               "3 My pack track 2: Race TT Arcade\n"
                               "11 My pack track 3: Same track as My pack track 2\n"
                               "9 Level 9: No valid preceding texture file\n"
                               "12 Level 12: Level format not supported: truncated delta stream\n");
}

TEST_F(PatchScans, LongListEndsWithWhatDidNotFit) {
    // Each round appends textures and then a level, so every new level has textures directly
    // before it.
    for (int i = 0; i < 100; ++i) patched.archive.insert(patched.archive.end(), {texturesOf(0), levelOf(100 + i)});
    const auto report = scan();
    ASSERT_EQ(report->candidates.size(), 96u);
    // The list holds 96 rows and the last one counts the rest: 95 tracks are shown, and 100 - 95 =
    // 5 are left over.
    EXPECT_EQ(report->candidates[95].label + ": " + report->candidates[95].message, "5 more items: Too many items for one list");
}

TEST_F(PatchScans, PlayerLearnsWhyAPatchCannotBeRead) {
    const std::string patchName = patch.substr(patch.rfind('/') + 1);
    patched.archive[1] = levelOf(11);
    const ByteString whole = SmallDisc_Patch(retail, patched);
    // Without its last 9 bytes the patch still begins like a valid one, so the damage is only
    // found further on.
    SmallDisc_Write(patch, {whole.begin(), whole.end() - 9});
    EXPECT_TRUE(refusal().starts_with(patchName + ": Damaged patch (truncated). ")) << refusal();
    SmallDisc_Write(patch, textOf("PK34 something else"));
    EXPECT_TRUE(refusal().starts_with(patchName + ": Not an xdelta patch. ")) << refusal();
    // The list of patches has to give the same reason without a scan.
    EXPECT_EQ(XdeltaImport_ComputePatchStates(assets, XdeltaImport_ListImportFolder(assets)).at(0).failure, "Not an xdelta patch");

    SmallDisc_Write(patch, whole);
    // Patch and disc are both intact here. Only the expected digest differs, so the refusal must
    // come from the comparison with the retail image.
    g_knownTracks.retailDiscSha256 = "another one";
    EXPECT_TRUE(refusal().starts_with(patchName + ": Your disc is not the retail NTSC-U image this patch needs. ")) << refusal();
    g_knownTracks.retailDiscSha256 = discSha256;
    // Taken while there is still room, because the installation on the full disk below needs a
    // finished report.
    const auto report = scanFile();
    const std::string cure = "Is the disk full, or may the game's folder not be written to?";
    {
        // Lasts to the end of this block, so that the cancelled scan further down is not refused
        // for lack of space.
        const FullDisk full(100);
        EXPECT_TRUE(refusal().ends_with(cure)) << refusal();
        const std::string why = RefusedFile(Made::Patch, patchName, Refusal(install(report, {{0}}).failure)).why();  // as the list of patches shows it
        EXPECT_TRUE(why.ends_with(cure)) << why;
    }
    std::string told;
    // Waits for the stop request before it scans, so the scan always starts in a job that is
    // already stopped. The result does not depend on how fast either thread runs.
    const auto job = Job_Run([&] {
        while (!Job_IsStopped()) std::this_thread::yield();
        told = refusal();
    });
    job->stop.request_stop();
    // The text is written on the job's thread and may only be read after this wait.
    job->wait();
    EXPECT_EQ(told, "Cancelled");
    // Covers every way of ending above: damaged patch, wrong disc, full disk and cancelling must
    // all remove their temporary files.
    EXPECT_EQ(leftovers(), std::vector<std::string>());
}

TEST_F(PatchScans, SamePatchGivesTheSamePackages) {
    patched.archive[1] = levelOf(11);
    patched.archive[3] = levelOf(12);
    // Each call makes the patch anew and scans it, so equal pins also need the patch maker to give
    // the same bytes every time.
    const auto pins = [&] {
        std::vector<std::string> all;
        const auto report = scan();
        for (const ScanCandidate& row : report->candidates) all.push_back(row.track.package->manifest.pin);
        return all;
    };
    const std::vector<std::string> first = pins();
    // Without this check, two empty lists would count as equal too.
    EXPECT_EQ(first.size(), 2u);
    EXPECT_EQ(first, pins());
}

TEST_F(PatchScans, AuthorsDescriptorSetsTitlesAndRaces) {
    patched.archive[1] = levelOf(11);
    patched.archive[3] = levelOf(12);
    // The descriptor must carry the digest of the patch that scan() will write later. It can be
    // worked out in advance because the patch maker starts from a fixed seed. The descriptor lies
    // beside the patch and shares its name up to the ending.
    const std::string sha256 = Sha256_Hex(SmallDisc_Patch(retail, patched)), beside = folder / "assets/tracks/import/My_pack-v1.2.vekpack.json";
    WorkFolder::write(beside, R"({"descriptor_version":1,"patch_sha256":")" + sha256 + R"(","pack_title":"Oak Pack","pack_author":"Ann","tracks":{"1":
        {"title":"Old Oak","track_key":"old-oak","version":"2.1.0","laps":5,"relic_targets":{"sapphire":9000,"gold":8000,"platinum":7000}}}})");
    const auto report = scan();
    EXPECT_EQ(report->descriptorNote, "");
    const ScanCandidate& oak = report->candidates.at(0);
    EXPECT_EQ(oak.label + oak.trackKey + oak.track.author, "Old Oakold-oakAnn");
    EXPECT_EQ(oak.track.package->manifest.version, "2.1.0");
    EXPECT_NE(oak.track.package->manifest.file("relic_targets"), nullptr);
    // The descriptor does not mention level 3, so that track gets the pack's title and its place
    // in the list.
    EXPECT_EQ(report->candidates.at(1).label, "Oak Pack track 2");

    // Replaces the descriptor and scans again. The patch keeps its bytes, so the digest in the
    // descriptor stays valid.
    const auto noteOn = [&](const std::string& text) {
        WorkFolder::write(beside, text);
        return scan()->descriptorNote;
    };
    const std::string start = R"({"descriptor_version":1,"patch_sha256":")" + sha256 + R"(","tracks":{)";
    // The version is judged first: this text lacks the digest and the tracks as well, but only the
    // version is reported.
    EXPECT_EQ(noteOn(R"({"descriptor_version":2})"), "Pack descriptor not used: Unsupported descriptor version. descriptor_version must be 1");
    EXPECT_EQ(noteOn(start + R"("0":{}}})"), "Pack descriptor: track 0 is no level that the patch changes. Changed levels: 1, 3");
}

TEST_F(PatchScans, ProgramKnowsSomeTracksByThemselves) {
    // Three changed levels, one for each source of a name: slot 1 is known by patch and slot, slot
    // 3 by its level digest, and slot 9 only through the reviewed pack, whose title it gets with
    // its place in the list.
    for (const int i : {1, 3, 9}) patched.archive[std::size_t(i)] = levelOf(10 + i);
    patched.archive[8] = texturesOf(8);
    const std::string patchSha256 = Sha256_Hex(SmallDisc_Patch(retail, patched)), level1 = Sha256_Hex(levelOf(11)), level3 = Sha256_Hex(levelOf(13));
    const std::string pack = R"({"descriptor_version":1,"patch_sha256":")" + patchSha256 + R"(","pack_title":"Reviewed Pack","tracks":{}})";
    const KnownPatchTitle patchTitles[] = {{patchSha256, 1, "Old Oak", "old-oak", "Ann", level1}};
    const KnownText levelTitles[] = {{level3, "Night Harbour"}};
    // Only some fields are replaced, so the disc digest set by the fixture still holds during the
    // scan. The old content is put back before the expectations, since the tables are local to
    // this test.
    const KnownTracks before = g_knownTracks;
    g_knownTracks.patchTitles = patchTitles;
    g_knownTracks.levelTitles = levelTitles;
    g_knownTracks.reviewedPack = {.patchSha256 = patchSha256, .descriptor = pack, .note = "Reviewed", .formerDescriptorSha256 = {}};
    const auto report = scan();
    g_knownTracks = before;
    EXPECT_EQ(rowsOf(*report), "1 Old Oak: Race TT Arcade\n3 Night Harbour: Race TT Arcade\n9 Reviewed Pack track 3: Race TT Arcade\n");
    EXPECT_EQ(report->candidates.at(0).trackKey + " " + report->candidates.at(0).track.author, "old-oak Ann");
    EXPECT_EQ(report->descriptorNote, "Reviewed");
}

TEST_F(PatchScans, ChosenTracksAreInstalledAndRemembered) {
    patched.archive[1] = levelOf(11);
    patched.archive[3] = levelOf(12);
    auto report = scan();
    const std::string pin = report->candidates[1].track.package->manifest.pin;
    // This title belongs to a named block, so the track chosen with it must get the key
    // harbour-2025 instead of one made from its title.
    const NamedBlockRow known[] = {{"harbour-2025", 1, "Night Harbour"}};
    g_communityTables.namedBlocks = known;
    // The empty title keeps the label of the second row, which leads to the key my-pack-track-2.
    // The targets are combined as flags, so the original files are stored beside the packages.
    InstallOutcome outcome = install(report, {{0, "Night Harbour"}, {1, ""}}, ImportPackages | ImportOriginals);
    g_communityTables.namedBlocks = {};
    EXPECT_EQ(outcome.failure, "");
    EXPECT_EQ(outcome.installed.size(), 2u);
    EXPECT_EQ(outcome.note, "Night Harbour: pick its laps in Play Solo");
    EXPECT_EQ(outcome.news.at(0).trackKey + " " + outcome.news.at(1).trackKey, "harbour-2025 my-pack-track-2");
    EXPECT_TRUE(fs::exists(PackageStore_PackageFolder(assets, pin) + "/manifest.json"));
    // The name is made of the first 12 digits of the patch's digest and the slot, which is 3 for
    // the second row.
    EXPECT_EQ(fs::file_size(assets + "/tracks/my-pack-track-2/original/xdelta-" + report->patch.sha256.substr(0, 12) + "-3.lev"), levelOf(12).size());
    EXPECT_EQ(XdeltaImport_ComputePatchStates(assets, {"My_pack-v1.2.xdelta"}).at(0).outcome, PatchOutcome::Imported);
    EXPECT_EQ(scan()->earlierNote, "Imported before: 2 of 2 tracks");

    report = scan();
    // The second choice is valid, but one bad name stops the whole installation. Names are
    // therefore checked before anything is installed.
    outcome = install(report, {{0, " bad name"}, {1, ""}});
    EXPECT_EQ(outcome.failure, "Name \" bad name\": This name cannot be used");
    EXPECT_TRUE(outcome.installed.empty());
}

TEST_F(PatchScans, OlderCopyIsRetiredUnlessARoomUsesIt) {
    patched.archive[1] = levelOf(11);
    const auto report = scan();
    const ScanCandidate& track = report->candidates.at(0);
    // Shares the patch with the current track but has another level, key and title, so it has a
    // pin and folder of its own. Returns that folder, so the test can see whether it survives.
    const auto installOld = [&](const std::string& title) {  // installs an older copy of the track, with this title and another key
        ImportedPackage old = track.track;
        old.title = title;
        old.trackKey = "old-key";
        const PackageHolder package = XdeltaImport_BuildTrackPackage(old, levelOf(10), texturesOf(0), report->patch, "");
        EXPECT_EQ(PackageStore_StageIntoInbox(*package, assets), Publishing::Published);
        return PackageStore_PackageFolder(assets, package->manifest.pin);
    };
    // The first title consists of the patch's file name and the slot, the second is the player's
    // own. Only a copy with the first kind of title may be retired.
    const std::string old = installOld("My_pack-v1.2 slot 1"), named = installOld("My own name"), room = "solo/rooms/one/room.json";
    WorkFolder::write(room, "{\"tracks\": [\"" + track.track.package->manifest.uuid + "\", \"package/old-key/1.0.0\"]}");
    // The room names the track's uuid, so the older copy counts as used. Of the two old ones just
    // one is counted as kept, because the copy with its own title is not considered at all.
    EXPECT_EQ(scan()->candidates.at(0).olderCopies, OlderCopies::Kept);
    EXPECT_EQ(install(report, {{0}}).keptCopies, 1);
    EXPECT_TRUE(fs::exists(old));

    // Now only the old key and version are left in the room. They do not hold the copy back.
    WorkFolder::write(room, "{\"tracks\": [\"package/old-key/1.0.0\"]}");
    EXPECT_EQ(scan()->candidates.at(0).olderCopies, OlderCopies::Replaced);
    const InstallOutcome outcome = install(report, {{0}});
    EXPECT_EQ(outcome.keptCopies, 0);
    EXPECT_EQ(outcome.replaced.at(0).oldKey, "old-key");
    EXPECT_FALSE(fs::exists(old));
    EXPECT_TRUE(fs::exists(named));
}

// A disc from a stranger's patch must lead to a report or a refusal.
TEST_F(PatchScans, DamagedDiscsDoNoHarm) {
    patched.hasFoldersLast = true;
    patched.archive[1] = SmallDisc_Compact(levelOf(11));
    patched.files["NEW/TRACK.LEV"] = levelFileOf(14, 7);
    const ByteString whole = patched.image();
    RetailDisc own = {DiscSectors(disc)};
    own.layout = DiscLayout_Read(own.sectors);
    // A fixed seed damages the same bytes in each run, so a failure can be repeated.
    std::mt19937 random(7);
    int reports = 0;
    for (int round = 0; round < 400; ++round) {
        ByteString image = whole;
        // Three in four of the new bytes are arbitrary and the others are 0xFF, which gives sizes
        // and sector numbers very high values more often.
        for (int i = 0; i < 4; ++i) image[random() % image.size()] = u8(random() % 4 ? random() : 0xFF);
        // One image in eight also loses part of its end. At least one byte remains, as the amount
        // cut off is always smaller than the size.
        image.resize(image.size() - (random() % 8 ? 0 : random() % image.size()));
        try {
            ImportScratch scratch(assets);
            DiscMap known;
            // Each pass starts with the map that the last one found, so a map read from damaged
            // folders is tried as input too.
            for (int pass = 0; pass < 3; ++pass) {
                PatchedDisc stream(own, scratch, known);
                stream.add(image);
                stream.finish();
                known = stream.map();
                ScanReport report;
                XdeltaImport_BuildScanRows({own, scratch, stream}, nullptr, false, report);
                ++reports;
            }
        } catch (const std::exception&) {}
    }
    // Up to 400 * 3 = 1200 reports are possible. The bound makes sure that enough damaged discs
    // get past the first checks and reach the building of rows.
    EXPECT_GT(reports, 100);
}

TEST_F(PatchScans, EndWhenThePatchedImageGetsLargerThanAnyDisc) {
    constexpr u32 Sectors = 4096;
    RetailDisc own = {DiscSectors(disc)};
    own.layout = DiscLayout_Read(own.sectors);
    ImportScratch scratch(assets);
    PatchedDisc stream(own, scratch, {});
    stream.add(patched.image());
    const ByteString empty(std::size_t(Sectors) * disc_sector::RawBytes);
    u32 sector = 0;
    try {
        // Zeros are added in blocks of 4096 sectors behind a valid image. The bound of twice the
        // limit ends the loop if nothing is refused, and the last check then fails.
        for (; sector < 2 * disc_sector::Limit; sector += Sectors) stream.add(empty);
    } catch (const Refusal& refusal) { EXPECT_STREQ(refusal.what(), "Patched disc is not ISO 9660"); }
    // The counter stands at the start of the refused block and leaves out the small image before
    // it, so the result is only exact to one block.
    EXPECT_NEAR(sector, disc_sector::Limit, Sectors);
}
