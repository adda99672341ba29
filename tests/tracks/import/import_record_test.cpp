// Tests the record of imported patches, and the list of patches in the import folder.
#include "tests/support/work_folder.h"
#include "tracks/import/import_folder.h"

#include <filesystem>
#include <gtest/gtest.h>

static const std::string Digest(64, 'd');

// The first entry has no digest yet. The second, with the same name and size, takes its place
// instead of standing beside it, and the third adds its track to those already known.
TEST(ImportRecord, PatchIsKnownAgainOnceItsDigestIs) {
    const WorkFolder folder;
    std::filesystem::create_directory("assets");
    const std::string name = std::string(199, 'a') + "\u00e9.xdelta";  // the limit of 200 bytes is in the middle of a character
    ImportRecord_Update("assets", {.file = name, .bytes = 5, .failure = "Not an xdelta patch"});
    ImportRecord_Update("assets", {.sha256 = Digest, .file = name, .bytes = 5, .installed = {9, 1}});
    ImportRecord_Update("assets", {.sha256 = Digest, .file = name, .bytes = 5, .installed = {17}});
    const ImportRecord record = ImportRecord_Load("assets");
    ASSERT_EQ(record.size(), 1u);
    // Joining both texts also checks that the earlier failure is gone, as anything left in
    // `failed` would make the result longer than the digest.
    EXPECT_EQ(record[0].sha256 + record[0].failed, Digest);
    EXPECT_EQ(record[0].tracks, (std::set<i32>{1, 9, 17}));
    EXPECT_EQ(record[0].file, std::string(199, 'a'));
}

TEST(ImportRecord, OddEntriesCountAsAbsent) {
    const WorkFolder folder;
    WorkFolder::write("assets/tracks/import-record.json", R"({"patches":[1,{"sha256":"short"},{"file":"a","bytes":-1,"offered":2,"offered_slots":[1,1],
        "tracks":[4,"5",6]},{"offered":9,"offered_slots":[1,2,3],"tracks":[2,3,7],"failed":"late"}]})");
    // Of the four entries, the number and the one with a short digest are dropped. The other two
    // stay, without their odd fields: a size of -1 becomes 0, and slots that name 1 twice count as
    // not given.
    const ImportRecord record = ImportRecord_Load("assets");
    ASSERT_EQ(record.size(), 2u);
    EXPECT_EQ(record[0].bytes, 0u);
    EXPECT_FALSE(record[0].offeredSlots);
    // the text "5" doesn't count as a track's number, so two tracks were imported, as many as were offered
    EXPECT_EQ(PatchState_FromRecord(record[0]).outcome, PatchOutcome::Imported);
    const PatchState state = PatchState_FromRecord(record[1]);
    EXPECT_EQ(state.outcome, PatchOutcome::PartlyImported);
    // The list of slots outweighs the 9 in `offered`: three slots were offered, and of the tracks
    // 2, 3 and 7 only 2 and 3 are among them.
    EXPECT_EQ(std::to_string(state.installed) + " of " + std::to_string(state.offered) + " " + state.failure, "2 of 3 late");
}

TEST(ImportRecord, UnreadableOneIsKeptAside) {
    const WorkFolder folder;
    WorkFolder::write("assets/tracks/import-record.json", "{\"patches\":");
    // The update can't parse the cut-off JSON, so it starts a new record with this one entry and
    // keeps the old file under another name.
    ImportRecord_Update("assets", {.sha256 = Digest, .file = "a.xdelta"});
    EXPECT_EQ(ImportRecord_Load("assets").size(), 1u);
    int kept = 0;
    for (const auto& entry : std::filesystem::directory_iterator("assets/tracks")) kept += entry.path().string().find(".damaged-") != std::string::npos;
    EXPECT_EQ(kept, 1);
}

TEST(ImportFolder, ListsPatchesInTheirOrder) {
    const WorkFolder folder;
    // A folder isn't listed, even with a patch's ending. Hidden files and other endings are left
    // out too, while the case of the ending doesn't matter. Capitals sort before small letters, so
    // B comes before a.
    std::filesystem::create_directories("assets/tracks/import/folder.xdelta");
    for (const char* name : {"b.xdelta", "B.VCDIFF", ".hidden.xdelta", "readme.txt", "a.vcdiff"})
        WorkFolder::write("assets/tracks/import/" + std::string(name), "x");
    EXPECT_EQ(XdeltaImport_ListImportFolder("assets"), (std::vector<std::string>{"B.VCDIFF", "a.vcdiff", "b.xdelta"}));
}
