#include "states/backup.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {
class BackupTest : public testing::Test {
protected:
    BackupTest() { Backup_SetRoot(""); }
    std::vector<std::string> names() const {
        std::vector<std::string> names;
        for (const BackupInfo& info : Backup_ListInfo(64)) names.push_back(info.name);
        return names;
    }
    const WorkFolder m_folder;
    const std::time_t m_start = 1'700'000'000;
};
}  // namespace

TEST_F(BackupTest, HoldsEveryFileAndOnlyChanges) {
    EXPECT_EQ(Backup_Create(BackupReason::Launch, m_start), BackupResult::Unchanged);
    for (int i = 0; i < 130; ++i) m_folder.write("memcards/slot0/save" + std::to_string(i), std::string(5000, 'a'));
    const std::string longName(250, 'n');
    m_folder.write("memcards/slot1/" + longName, "x");
    m_folder.write("solo/rooms/r1/r1.apsave", "room");
    for (const char* skipped : {"memcards/loose", "memcards/slot0/.hidden", "memcards/slot0/a.tmp", "memcards/~old/a", "solo/rooms/r1/log.txt"})
        m_folder.write(skipped, "x");

    EXPECT_EQ(Backup_Create(BackupReason::Play, m_start), BackupResult::Made);
    EXPECT_EQ(Backup_Create(BackupReason::Play, m_start), BackupResult::Unchanged);
    const auto infos = Backup_ListInfo(64);
    ASSERT_EQ(infos.size(), 1u);
    EXPECT_EQ(infos[0].reason, BackupReason::Play);
    EXPECT_EQ(infos[0].cardFiles, 131);
    EXPECT_EQ(infos[0].otherFiles, 1);
    EXPECT_EQ(m_folder.read("backups/" + infos[0].name + "/memcards/slot1/" + longName), "x");

    m_folder.write("memcards/slot0/save7", std::string(4999, 'a') + 'b');
    EXPECT_EQ(Backup_Create(BackupReason::Launch, m_start), BackupResult::Made);
    EXPECT_EQ(names(), (std::vector<std::string>{infos[0].name + "-2", infos[0].name}));
}

TEST_F(BackupTest, WhatCanNotBeCopiedMakesNoBackup) {
    m_folder.write("memcards/slot0/a", "x");
    fs::create_symlink("/nowhere", "memcards/slot0/b");
    EXPECT_EQ(Backup_Create(BackupReason::Launch, m_start), BackupResult::Failed);
    EXPECT_TRUE(fs::is_empty("backups"));
}

TEST_F(BackupTest, TheLastTenAndTheOneToRestore) {
    m_folder.write("solo/rooms/gone/r.apsave", "old");
    for (int i = 0; i < 12; ++i) {
        m_folder.write("memcards/slot0/save", std::to_string(i));
        Backup_OnStartup(m_start + i * 60);
    }
    ASSERT_EQ(names().size(), 10u);
    const std::string oldest = names().back();
    EXPECT_FALSE(Backup_RequestRestore("20261301-000000"));
    ASSERT_TRUE(Backup_RequestRestore(oldest));
    EXPECT_EQ(Backup_ReadPendingRestore(), oldest);
    m_folder.write("backups/restore.txt", oldest + " \r\n");
    m_folder.write("backups/20200101-000000.tmp/memcards/a", "of an interrupted one");
    m_folder.write("memcards/slot0/save", "newest");
    m_folder.write("memcards/slot0/later", "kept");
    fs::remove_all("solo/rooms/gone");

    Backup_OnStartup(m_start + 5000);
    EXPECT_EQ(m_folder.read("memcards/slot0/save"), "2");
    EXPECT_EQ(m_folder.read("memcards/slot0/later"), "kept");
    EXPECT_FALSE(fs::exists("solo/rooms/gone"));
    EXPECT_FALSE(fs::exists("backups/20200101-000000.tmp"));
    EXPECT_EQ(Backup_ListInfo(1)[0].reason, BackupReason::BeforeRestore);
    EXPECT_EQ(m_folder.read("backups/" + names()[0] + "/memcards/slot0/save"), "newest");
    EXPECT_EQ(names().back(), oldest);
    EXPECT_EQ(Backup_ReadPendingRestore(), "");
}

TEST_F(BackupTest, DuringPlayEveryQuarterOfAnHour) {
    m_folder.write("memcards/slot0/save", "a");
    Backup_OnPlay(m_start);
    m_folder.write("memcards/slot0/save", "b");
    Backup_OnPlay(m_start + 899);
    EXPECT_EQ(names().size(), 1u);
    Backup_OnPlay(m_start + 900);
    EXPECT_EQ(names().size(), 2u);
}
