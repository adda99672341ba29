/*
 * Runs the memory card's file functions against a real folder: card names such as `bu00:X` become
 * paths under memcards, files are written, read, listed and deleted there, and whole cards are
 * cloned and removed. Card functions and plain file system calls alternate, so that one side
 * checks what the other did. Both use relative paths and meet only while the current folder stays
 * the same.
 */
#include "psx/memcard/card_copies.h"
#include "psx/memcard/card_files.h"
#include "states/backup.h"
#include "tests/support/full_disk.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

namespace {
class CardFiles : public testing::Test {
protected:
    // The override outlives the test object, so one left behind would steer the paths of the next
    // test.
    ~CardFiles() override { MemCard_SetFolderOverride(""); }
    WorkFolder folder;
};
bool write(const std::string& path, std::string_view text) { return MemCard_WriteFile(path, Bytes_Of(text)) == CardFile::Done; }
}  // namespace

TEST_F(CardFiles, PortAndSlotChooseTheFolder) {
    // The first digit is the port, the second the slot. `bu01` and `bu10` lead to the same folder,
    // and `bu20` goes back to slot0. `buA0` isn't such a pair, so it stays part of the file's
    // name.
    static constexpr const char* Paths[][2] = {{"bu00:X", "memcards/slot0/X"}, {"bu10:X", "memcards/slot1/X"},      {"bu01:X", "memcards/slot1/X"},
                                               {"bu20:X", "memcards/slot0/X"}, {"buA0:X", "memcards/slot0/buA0:X"}, {"X", "memcards/slot0/X"}};
    for (const auto& [card, host] : Paths) EXPECT_EQ(MemCard_SlotPath(card), host);
    EXPECT_EQ(MemCard_SlotPath("bu00:" + std::string(600, 'x')), "");
    EXPECT_EQ(MemCard_SlotPath("bu00:../X"), "") << "it leads out of the card";
    EXPECT_TRUE(MemCard_SetFolderOverride("a\\b"));
    EXPECT_EQ(MemCard_SlotPath("bu00:X"), "a\\b/slot0/X") << "a/b is another folder, and others may have put links there";
    EXPECT_TRUE(MemCard_SetFolderOverride(std::string(510, 'x')));
    EXPECT_FALSE(MemCard_SetFolderOverride(std::string(511, 'x')));
    EXPECT_TRUE(MemCard_SetFolderOverride("."));
    EXPECT_FALSE(MemCard_HasFolderOverride());
}

TEST_F(CardFiles, AreWrittenReadListedAndDeleted) {
    u8 two[2] = {};
    EXPECT_EQ(MemCard_ReadFile("bu00:G1", two, 0), CardFile::Missing);
    ASSERT_TRUE(write("bu00:G2", "abcd") && write("bu00:G1", "efgh") && write("bu10:G3", "ijkl") && write("bu00:other", "-"));
    WorkFolder::write("memcards/slot0/G4.ap.json", "{}");
    WorkFolder::write("memcards/slot0/G5.tmp", "half");
    std::filesystem::create_directory("memcards/slot0/G6");
    std::filesystem::create_symlink("other", "memcards/slot0/G7");
    // The list is sorted, though G2 was written first. The other port's G3, the .ap.json and .tmp
    // files and the folder G6 are left out, but the link G7 counts, as it leads to a file.
    EXPECT_EQ(MemCard_ListDirectory("bu00:G"), (std::vector<std::string>{"G1", "G2", "G7"}));
    // Position 2 of "efgh" gives "gh". From position 3 only "h" is left, and a short read fails as
    // a whole.
    EXPECT_EQ(MemCard_ReadFile("bu00:G1", two, 2), CardFile::Done);
    EXPECT_EQ(two[0], 'g');
    EXPECT_EQ(MemCard_ReadFile("bu00:G1", two, 3), CardFile::Failed) << "only one byte is left there";
    EXPECT_TRUE(MemCard_DeleteFile("bu00:G1"));
    EXPECT_FALSE(MemCard_DeleteFile("bu00:G1"));
}

TEST_F(CardFiles, AFailedStoreLeavesTheOldFile) {
    ASSERT_TRUE(write("bu00:X", "old"));
    {
        const FullDisk disk(0);
        EXPECT_FALSE(write("bu00:X", "new"));
    }
    // A store that emptied X before writing would fail here, since the old text would already be
    // gone.
    EXPECT_EQ(WorkFolder::read("memcards/slot0/X"), "old");
}

TEST_F(CardFiles, AreBackedUpBeforeTheyAreReplaced) {
    const std::string save = "BASCUS-90817-SLOTS";
    ASSERT_TRUE(write("bu00:" + save, "old"));
    Backup_SetRoot("");  // without this call, the next backup would only be due in 15 minutes
    ASSERT_TRUE(write("bu00:" + save, "new"));
    const auto backups = Backup_ListInfo(9);
    ASSERT_EQ(backups.size(), 1u);
    EXPECT_EQ(WorkFolder::read("backups/" + backups[0].name + "/memcards/slot0/" + save), "old");
}

TEST_F(CardFiles, StayOnTheirCard) {
    for (const char* const name : {"bu00:../../config.ini", "bu00:..", "bu00:/etc/passwd"}) {
        EXPECT_EQ(MemCard_SlotPath(name), "") << name;
        EXPECT_FALSE(MemCard_DeleteFile(name)) << name;
    }
}

TEST_F(CardFiles, CopiesHoldTheSavedGamesOnly) {
    ASSERT_TRUE(write("bu00:BASCUS-90817-SLOTS", "slots") && write("bu00:BASCUS-90817Gabcdef", "ghost") && write("bu00:BASCUS-90817-OTHER", "other"));
    WorkFolder::write("copy/old", "goes");
    std::filesystem::rename("memcards/slot0", "disk");  // the player has moved the saves to another disk, and the card's folder is a link to them
    // A link's target is relative to the folder that holds the link, so this leads from memcards
    // to the disk folder beside it.
    std::filesystem::create_directory_symlink("../disk", "memcards/slot0");
    ASSERT_TRUE(MemCard_CloneFolder("", "copy"));
    EXPECT_EQ(WorkFolder::read("copy/slot0/BASCUS-90817-SLOTS"), "slots");
    EXPECT_EQ(WorkFolder::read("copy/slot0/BASCUS-90817Gabcdef"), "ghost");
    // The target's old file is gone and -OTHER was not copied, or there would be more than three
    // entries.
    EXPECT_EQ(std::distance(std::filesystem::recursive_directory_iterator("copy"), {}), 3) << "a folder and two files";
    EXPECT_FALSE(MemCard_CloneFolder("copy", "copy"));
    for (const char* kept : {"", ".", "memcards"}) EXPECT_FALSE(MemCard_RemoveSandbox(kept));
    EXPECT_TRUE(MemCard_CloneFolder("missing", "empty"));
    EXPECT_TRUE(MemCard_RemoveSandbox("copy") && MemCard_RemoveSandbox("copy"));
    EXPECT_TRUE(MemCard_FileExists("bu00:BASCUS-90817-SLOTS"));

    std::filesystem::rename("disk/BASCUS-90817-SLOTS", "BASCUS-90817-SLOTS");
    std::filesystem::create_symlink("../BASCUS-90817-SLOTS", "disk/BASCUS-90817-SLOTS");
    ASSERT_TRUE(MemCard_CloneFolder("", "copy"));
    EXPECT_EQ(WorkFolder::read("copy/slot0/BASCUS-90817-SLOTS"), "slots") << "else the copy would replace the adventures at the end of a recording";
    // The size is changed behind the link. One byte too many makes the whole clone fail.
    std::filesystem::resize_file("BASCUS-90817-SLOTS", LargestCardFile + 1);
    EXPECT_FALSE(MemCard_CloneFolder("", "copy"));
}
