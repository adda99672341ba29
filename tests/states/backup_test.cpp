/*
 * Runs the backup and restore code on real files in a work folder, with the time passed in as an
 * argument. The usual path is to write saves, let Backup_Create, Backup_OnStartup or Backup_OnPlay
 * copy them to a dated folder under backups/, change the saves and ask for a restore.
 * Backup_RequestRestore changes no save: the request waits in backups/restore.txt until the next
 * Backup_OnStartup carries it out. That call first stores the present state as a backup of its
 * own, so names()[0] means another backup after a restore than before it.
 */
#include "states/backup.h"
#include "tests/support/full_disk.h"
#include "tests/support/work_folder.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace {
// A backup repeats these paths below its own folder, so "backups/" + name + "/" + Save is the
// stored copy.
const std::string Save = "memcards/slot0/BASCUS-90817-SLOTS", GhostA = "memcards/slot0/BASCUS-90817Gghosta", GhostB = "memcards/slot0/BASCUS-90817Gghostb";

class BackupTest : public testing::Test {
protected:
    BackupTest() { Backup_SetRoot(""); }
    std::vector<std::string> names() const {
        std::vector<std::string> names;
        for (const BackupInfo& info : Backup_ListInfo(64)) names.push_back(info.name);
        return names;
    }
    const WorkFolder m_folder;
    // A fixed time makes the names of the backups and their order the same in each run. It falls
    // in November 2023, which matters where tests add folders with dates of their own.
    const std::time_t m_start = 1'700'000'000;
};
}  // namespace

TEST_F(BackupTest, HoldsEveryFileAndOnlyChanges) {
    EXPECT_EQ(Backup_Create(BackupReason::Launch, m_start), BackupResult::Unchanged);
    const std::string ghost = "memcards/slot0/BASCUS-90817Ggho";
    // 130 ghosts and the save in slot1 make the 131 card files expected below. The skipped files
    // would raise one of the two counts if they were taken.
    for (int i = 100; i < 230; ++i) m_folder.write(ghost + std::to_string(i), std::string(5000, 'a'));
    m_folder.write("memcards/slot1/BASCUS-90817-SLOTS", "x");
    m_folder.write("solo/rooms/r1/r1.apsave", "room");
    for (const char* skipped :
         {"memcards/loose", "memcards/slot0/letter", "memcards/slot0/BASCUS-90817-SLOTS.tmp", "memcards/old/BASCUS-90817-SLOTS", "solo/rooms/r1/log.txt"})
        m_folder.write(skipped, "x");

    EXPECT_EQ(Backup_Create(BackupReason::Play, m_start), BackupResult::Made);
    EXPECT_EQ(Backup_Create(BackupReason::Play, m_start), BackupResult::Unchanged);
    const auto infos = Backup_ListInfo(64);
    ASSERT_EQ(infos.size(), 1u);
    EXPECT_EQ(infos[0].reason, BackupReason::Play);
    EXPECT_EQ(infos[0].cardFiles, 131);
    EXPECT_EQ(infos[0].otherFiles, 1);
    EXPECT_EQ(m_folder.read("backups/" + infos[0].name + "/memcards/slot1/BASCUS-90817-SLOTS"), "x");

    // Only the last byte differs and the size stays 5000, so comparing sizes or the start of the
    // file would miss the change. The time is the same too, hence the name with "-2".
    m_folder.write(ghost + "107", std::string(4999, 'a') + 'b');
    EXPECT_EQ(Backup_Create(BackupReason::Launch, m_start), BackupResult::Made);
    EXPECT_EQ(names(), (std::vector<std::string>{infos[0].name + "-2", infos[0].name}));
}

TEST_F(BackupTest, WhatCanNotBeReadIsLeftOutAndKeptByARestore) {
    m_folder.write(GhostA, "x");
    m_folder.write(Save, "y");
    ASSERT_EQ(Backup_Create(BackupReason::Launch, m_start), BackupResult::Made);
    const std::string whole = names()[0];
    fs::remove(Save);
    fs::create_symlink("/nowhere", Save);
    // Opening a pipe for reading blocks until something writes to it, so a backup that opened this
    // one would hang.
    ASSERT_EQ(mkfifo("memcards/slot0/BASCUS-90817Gpipe00", 0600), 0);
    m_folder.write(GhostA, "newer");

    testing::internal::CaptureStdout();
    EXPECT_EQ(Backup_Create(BackupReason::Play, m_start + 1), BackupResult::Made);
    const std::string told = testing::internal::GetCapturedStdout();
    EXPECT_NE(told.find(Save + " is a link"), told.npos) << told;
    // The one card file is GhostA; the dangling link and the pipe are left out, and the backup is
    // still made.
    EXPECT_EQ(Backup_ListInfo(1)[0].cardFiles, 1);

    ASSERT_TRUE(Backup_RequestRestore(whole));
    {
        // While `disk` lives, the restore must fail without harm: the link and the newer ghost
        // have to be there afterwards, not a half-written or missing file.
        const FullDisk disk(0);
        Backup_OnStartup(m_start + 2);
    }
    EXPECT_TRUE(fs::is_symlink(Save)) << "what can't be replaced stays";
    EXPECT_EQ(m_folder.read(GhostA), "newer");

    ASSERT_TRUE(Backup_RequestRestore(whole));
    Backup_OnStartup(m_start + 3);
    EXPECT_EQ(m_folder.read(GhostA) + m_folder.read(Save), "xy");
    EXPECT_FALSE(fs::is_symlink(Save));
}

TEST_F(BackupTest, ASaveOnAnotherDiskIsBackedUpAndPutBackThere) {
    const std::string disk = "disk/BASCUS-90817-SLOTS";
    m_folder.write(disk, "old");
    fs::create_directories("memcards/slot0");
    // The target is relative to memcards/slot0, so it leads to disk/ in the work folder. Unlike a
    // link to nowhere, which a restore replaces by a plain file, this link must stay and the
    // restore must write to its target.
    fs::create_symlink("../../" + disk, Save);
    ASSERT_EQ(Backup_Create(BackupReason::Launch, m_start), BackupResult::Made);
    m_folder.write(disk, "new");
    ASSERT_TRUE(Backup_RequestRestore(names()[0]));
    Backup_OnStartup(m_start + 1);
    EXPECT_EQ(m_folder.read(disk), "old");
    EXPECT_TRUE(fs::is_symlink(Save));
    EXPECT_EQ(m_folder.read("backups/" + names()[0] + "/" + Save), "new");
}

// Backups may come from a stranger, so a restore must leave out all files that don't belong in a backup. Memory cards that are links are still used, since
// players may keep saves on another disk.
TEST_F(BackupTest, OnlySavesArePutBack) {
    m_folder.write("home/profile", "private");
    for (const char* file :
         {"slot0/BASCUS-90817-SLOTS", "slot0/notes", "slot1/BASCUS-90817-SLOTS", "slot1/BASCUS-90817.desktop", "config.d/BASCUS-90817-SLOTS"})
        m_folder.write(std::string("backups/20260101-120000/memcards/") + file, "sent");
    fs::create_directories("disk/slot0");
    fs::create_directory_symlink("disk", "memcards");
    // memcards is a link to disk, so these links really stand in disk/ and their targets count
    // from there: "../home" is the home folder beside disk.
    fs::create_symlink("../../home/profile", "memcards/slot0/notes");
    fs::create_directory_symlink("../home", "memcards/slot1");
    fs::create_directory("home/config.d");  // some programs read every file in their config.d
    fs::create_directory_symlink("../home/config.d", "memcards/config.d");
    ASSERT_TRUE(Backup_RequestRestore("20260101-120000"));
    Backup_OnStartup(m_start);
    // Of the five sent files, two have both a slot folder and the name of a save. They arrive even
    // through the linked slot1, while `notes` must not overwrite the profile that it links to.
    EXPECT_EQ(m_folder.read("disk/slot0/BASCUS-90817-SLOTS") + m_folder.read("home/BASCUS-90817-SLOTS") + m_folder.read("home/profile"), "sentsentprivate");
    EXPECT_FALSE(fs::exists("home/BASCUS-90817.desktop") || !fs::is_empty("home/config.d"));
}

TEST_F(BackupTest, HugeFilesDontFillTheDisk) {
    m_folder.write(Save, "x");
    for (const char* huge : {"memcards/slot0/BASCUS-90817Ghuge00", "solo/rooms/r/r.apsave"}) {
        m_folder.write(huge, "");
        // Resizing makes a sparse file that takes hardly any real space. The cast is needed
        // because 200 << 30 doesn't fit in an int.
        fs::resize_file(huge, u64(200) << 30);
    }
    EXPECT_EQ(Backup_Create(BackupReason::Launch, m_start), BackupResult::Made);
    const BackupInfo made = Backup_ListInfo(1)[0];
    EXPECT_EQ(made.cardFiles, 1);
    EXPECT_EQ(made.otherFiles, 0);
    // Files left out for their size must not count as a change, or each start would make another
    // backup.
    EXPECT_EQ(Backup_Create(BackupReason::Play, m_start), BackupResult::Unchanged);
}

TEST_F(BackupTest, AClockThatWasSetBackCostsNoNewBackup) {
    constexpr std::time_t Year = 365 * 24 * 60 * 60;
    for (int i = 0; i < 14; ++i) {
        m_folder.write(Save, std::to_string(i));
        // Backups 10 to 13 are dated a year before the others. If the oldest date were dropped
        // first, backup 10 would be deleted as soon as it was made.
        EXPECT_EQ(Backup_Create(BackupReason::Launch, m_start + i * 60 - (i < 10 ? 0 : Year)), BackupResult::Made);
    }
    std::string saves;
    for (const std::string& name : names()) saves += m_folder.read("backups/" + name + "/" + Save) + ' ';
    // The four that were made first, 0 to 3, are gone, although 10 to 13 have earlier dates. The
    // list itself goes by date, so those four come last.
    EXPECT_EQ(saves, "9 8 7 6 5 4 13 12 11 10 ");
}

TEST_F(BackupTest, AnInterruptedRestoreIsFinishedAtTheNextStart) {
    m_folder.write(GhostA, "old a");
    m_folder.write(GhostB, "old b");
    Backup_OnStartup(m_start);
    ASSERT_TRUE(Backup_RequestRestore(names()[0]));
    fs::rename("backups/restore.txt", "backups/restoring.txt");  // as if the program had been killed during a restore
    m_folder.write(GhostB, "new b");
    Backup_OnStartup(m_start + 60);
    EXPECT_EQ(m_folder.read(GhostB), "old b");
    // The finished restore must leave no request behind, or this later save would be overwritten
    // at the next start.
    m_folder.write(GhostB, "newer b");
    Backup_OnStartup(m_start + 120);
    EXPECT_EQ(m_folder.read(GhostB), "newer b") << "once";
    // Writing a file below each name turns both names into folders, where a plain file for the
    // request couldn't be created.
    for (const char* name : {"backups/restore.txt", "backups/restoring.txt"}) m_folder.write(std::string(name) + "/sent", "");
    ASSERT_TRUE(Backup_RequestRestore(names().back()));
    Backup_OnStartup(m_start + 180);
    EXPECT_EQ(m_folder.read(GhostB), "old b") << "folders had the names of the request";
}

TEST_F(BackupTest, PlayingInASentFolderDeletesNoneOfThePlayersBackups) {
    const auto play = [&](int minute) {
        // `end` is set once, before `minute` moves, so play(0) covers minutes 0 to 10. That is 11
        // backups, one more than a folder keeps.
        for (const int end = minute + 11; minute < end; ++minute) {
            m_folder.write(Save, std::to_string(minute));
            Backup_OnStartup(m_start + minute * 60);
        }
    };
    play(0);
    fs::create_directory("party");
    // Both folders now share one set of backups, so the limit of ten has to be counted for each
    // folder separately.
    fs::create_directory_symlink("../backups", "party/backups");
    Plat_ChDir("party");
    play(100);
    EXPECT_EQ(names().size(), 20u) << "ten of each folder";
    fs::create_directory("moved");
    fs::rename("../backups", "moved/backups");
    fs::copy("memcards", "moved/memcards", fs::copy_options::recursive);
    Plat_ChDir("moved");
    play(200);
    // If the moved folder were taken for a new one, its ten backups would be added to the twenty
    // and 30 entries would remain.
    EXPECT_EQ(std::ranges::distance(fs::directory_iterator("backups")), 20) << "a moved folder still knows its own";
}

TEST_F(BackupTest, TheLastTenAndTheOneToRestore) {
    for (const char* room : {"gone", "played", "on-other-disc"}) m_folder.write(std::string("solo/rooms/") + room + "/r.apsave", "old");
    m_folder.write("test-disc/memcards/slot0/BASCUS-90817-SLOTS.ap.json", "on-other-disc");
    // Of the saves 0 to 11 the last ten stay, so the oldest backup holds "2", the value expected
    // after the restore.
    for (int i = 0; i < 12; ++i) {
        m_folder.write(Save, std::to_string(i));
        Backup_OnStartup(m_start + i * 60);
    }
    ASSERT_EQ(names().size(), 10u);
    const std::string oldest = names().back();
    EXPECT_FALSE(Backup_RequestRestore("20261301-000000"));
    ASSERT_TRUE(Backup_RequestRestore(oldest));
    EXPECT_EQ(Backup_ReadPendingRestore(), oldest);
    const std::string interrupted = "backups/" + oldest + ".tmp";
    // Stands for a backup that was cut off while being made. It has the contents of a real one, so
    // it must be cleared away, unlike the folders below that hold the player's own files.
    fs::copy("backups/" + oldest, interrupted, fs::copy_options::recursive);
    for (const char* dated : {"20200102-000000", "20200102-000000.tmp"}) m_folder.write(std::string("backups/") + dated + "/photo", "the player's own");
    m_folder.write("backups/letter.tmp", "the player's own");
    m_folder.write(Save, "newest");
    m_folder.write(GhostA, "kept");
    fs::remove_all("solo/rooms/gone");
    for (const char* room : {"played", "on-other-disc"}) m_folder.write(std::string("solo/rooms/") + room + "/r.apsave", "new");

    Backup_OnStartup(m_start + 5000);
    EXPECT_EQ(m_folder.read(Save), "2");
    EXPECT_EQ(m_folder.read(GhostA), "kept");
    EXPECT_FALSE(fs::exists("solo/rooms/gone"));
    // The room named by the card file of test-disc keeps its newer state, while "played" goes
    // back. The deleted room "gone" isn't created again.
    EXPECT_EQ(m_folder.read("solo/rooms/played/r.apsave") + m_folder.read("solo/rooms/on-other-disc/r.apsave"), "oldnew");
    EXPECT_FALSE(fs::exists(interrupted));
    EXPECT_TRUE(fs::exists("backups/letter.tmp") && fs::exists("backups/20200102-000000.tmp/photo"));
    // Two removed entries are the folder and its photo, so nothing was added to it or taken from
    // it.
    EXPECT_EQ(fs::remove_all("backups/20200102-000000"), 2u);
    EXPECT_EQ(Backup_ListInfo(1)[0].reason, BackupReason::BeforeRestore);
    EXPECT_EQ(m_folder.read("backups/" + names()[0] + "/" + Save), "newest");
    // The backup made before the restore is the eleventh, yet the one being restored must not be
    // dropped to make room.
    EXPECT_EQ(names().back(), oldest);
    EXPECT_EQ(Backup_ReadPendingRestore(), "");
}

TEST_F(BackupTest, BackupsOfOthersDriveOutNoneOfThePlayers) {
    m_folder.write(Save, "won");
    Backup_OnStartup(m_start);
    const std::string own = names()[0], sent = "20231201-000000";  // `sent` is later than the player's backups
    for (const char digit : std::string("0123456789")) {
        m_folder.write("backups/2023120" + std::string(1, digit) + "-000000/" + Save, "sent");
        // With a copy of the player's own backup.txt, the sent folders can't be told apart by that
        // file's contents alone.
        fs::copy_file("backups/" + own + "/backup.txt", "backups/2023120" + std::string(1, digit) + "-000000/backup.txt");
    }
    m_folder.write(Save, "won since");
    // The files name an existing backup, but they weren't written by Backup_RequestRestore, so
    // neither may start a restore.
    for (const char* request : {"backups/restore.txt", "backups/restoring.txt"}) {
        m_folder.write(request, sent + "\n");
        Backup_OnStartup(m_start + 60);
        EXPECT_EQ(m_folder.read(Save), "won since") << "the player hasn't asked for it";
    }
    // The player's latest backup comes first in the list, although the sent ones have later dates.
    EXPECT_EQ(m_folder.read("backups/" + names()[0] + "/" + Save), "won since");
    m_folder.write(Save, "later");
    Backup_OnStartup(m_start + 120);
    EXPECT_EQ(m_folder.read("backups/" + own + "/" + Save), "won");
    // Three backups are the player's and nine are sent: the tenth sent folder, 20231200-000000,
    // has day 00 and isn't listed.
    EXPECT_EQ(names().size(), 12u);
}

TEST_F(BackupTest, DuringPlayEveryQuarterOfAnHour) {
    m_folder.write(Save, "a");
    Backup_OnPlay(m_start);
    m_folder.write(Save, "b");
    Backup_OnPlay(m_start + 899);
    EXPECT_EQ(names().size(), 1u);
    Backup_OnPlay(m_start + 900);
    EXPECT_EQ(names().size(), 2u);
    m_folder.write(Save, "c");
    // This is 3600 seconds before the last backup. A plain test for 900 elapsed seconds would see
    // -3600 and make no backup for over an hour.
    Backup_OnPlay(m_start - 2700);
    EXPECT_EQ(names().size(), 3u) << "the clock was set back";
}

TEST_F(BackupTest, OnlyTheCardsComeBackWhereThePlayerWantsIt) {
    m_folder.write(Save, "old");
    m_folder.write("solo/rooms/played/r.apsave", "old");
    Backup_OnStartup(m_start);
    const std::string name = names()[0];
    for (const RestoredParts parts : {RestoredParts::CardsOnly, RestoredParts::Everything}) {
        m_folder.write(Save, "new");
        m_folder.write("solo/rooms/played/r.apsave", "new");
        ASSERT_TRUE(Backup_RequestRestore(name, parts));
        EXPECT_EQ(Backup_ReadPendingRestore(), name);
        // Adding the value of `parts` gives the two rounds different times.
        Backup_OnStartup(m_start + 60 + i32(parts));
        EXPECT_EQ(m_folder.read(Save), "old");
        EXPECT_EQ(m_folder.read("solo/rooms/played/r.apsave"), parts == RestoredParts::CardsOnly ? "new" : "old");
    }
}

// The program sends the server the checks that the server's save lacks. So newer journals must be set aside, or later wins would come back.
TEST_F(BackupTest, ARestoredRoomKnowsNothingOfWhatWasWonLater) {
    const auto write = [&](const std::string& text, std::initializer_list<const char*> names) {
        for (const char* name : names) m_folder.write(std::string("solo/rooms/") + name, text);
    };
    write("old", {"a/a.apsave", "a/checks-1.journal", "b/b.apsave", "unsaved/checks-1.journal"});
    Backup_OnStartup(m_start);
    // Room a has two files but counts once, so the rooms are a, b and unsaved.
    EXPECT_EQ(Backup_ListInfo(1)[0].otherFiles, 3) << "rooms";
    write("new",
          {"a/a.apsave", "a/checks-1.journal", "a/checks-1.journal.memory", "a/checks-2.journal", "b/b.apsave", "c/checks-1.journal", "unsaved/r.apsave"});
    ASSERT_TRUE(Backup_RequestRestore(names()[0]));
    Backup_OnStartup(m_start + 60);
    EXPECT_EQ(m_folder.read("solo/rooms/a/a.apsave") + m_folder.read("solo/rooms/a/checks-1.journal"), "oldold");
    // Files of a restored room that the backup lacks must go, since a leftover journal would bring
    // back later wins.
    EXPECT_FALSE(fs::exists("solo/rooms/a/checks-1.journal.memory") || fs::exists("solo/rooms/a/checks-2.journal"));
    EXPECT_FALSE(fs::exists("solo/rooms/unsaved/r.apsave")) << "the server had not saved yet";
    EXPECT_EQ(m_folder.read("solo/rooms/c/checks-1.journal"), "new") << "of a room that the backup does not know";
    EXPECT_EQ(m_folder.read("backups/" + names()[0] + "/solo/rooms/a/checks-2.journal"), "new");
    // The latest backup holds the state from just before the restore, so restoring it undoes the
    // first one and brings the second journal back.
    ASSERT_TRUE(Backup_RequestRestore(names()[0]));
    Backup_OnStartup(m_start + 120);
    EXPECT_EQ(m_folder.read("solo/rooms/a/checks-2.journal"), "new");

    fs::remove_all("solo/rooms/a");  // the player has deleted the room
    ASSERT_TRUE(Backup_RequestRestore(names()[0]));
    testing::internal::CaptureStdout();
    Backup_OnStartup(m_start + 180);
    const std::string told = testing::internal::GetCapturedStdout();
    EXPECT_NE(told.find("not restored: 1."), told.npos) << told;
    EXPECT_FALSE(fs::exists("solo/rooms/a"));
}

// A sent archive of a few kilobytes can contain huge files of zeros, which would take all the space of a backup.
TEST_F(BackupTest, SentRoomsCostThePlayerNothing) {
    const std::string own = "solo/rooms/own/r.apsave";
    m_folder.write(own, "old");
    Backup_OnStartup(m_start);
    const std::string first = names()[0];
    for (const char* sent : {"0", "1", "2", "3"}) {
        const std::string file = std::string("solo/rooms/a/") + sent + ".memory";
        m_folder.write(file, "");
        fs::resize_file(file, (64 << 20) - (64 << 10));  // for a backup's limit, each file counts as 64 KiB larger, so these four files reach the limit exactly
    }
    m_folder.write(own, "won since");
    Backup_OnStartup(m_start + 60);
    // The sent room fills the whole limit and its folder sorts before "own", so the player's room
    // must be given space first.
    EXPECT_EQ(m_folder.read("backups/" + names()[0] + "/" + own), "won since");

    fs::remove_all("backups/" + names()[0]);  // while the next backup is made, `first` has the sent room in place of the player's own
    fs::rename("backups/" + first + "/" + own, "kept");
    m_folder.write("backups/" + first + "/solo/rooms/a/0.memory", "");
    Backup_OnStartup(m_start + 120);
    // Makes sure that the case is really set up: the newest backup lacks the player's room, so
    // "won since" exists only in the room's folder when the restore begins.
    ASSERT_FALSE(fs::exists("backups/" + names()[0] + "/" + own));
    fs::rename("kept", "backups/" + first + "/" + own);
    ASSERT_TRUE(Backup_RequestRestore(first));
    Backup_OnStartup(m_start + 180);
    EXPECT_EQ(m_folder.read(own), "old");
    std::string kept;
    // The name under which the replaced save is kept doesn't matter here, so the contents of all
    // files in the room are searched.
    for (const auto& entry : fs::directory_iterator("solo/rooms/own")) kept += m_folder.read(entry.path().string()) + ' ';
    EXPECT_NE(kept.find("won since"), kept.npos) << kept;
}

TEST_F(BackupTest, WhatWillBeRestoredStays) {
    const auto play = [&](int quarter) {
        m_folder.write(Save, std::to_string(quarter));
        // Quarters are 900 seconds apart, the shortest gap after which Backup_OnPlay makes another
        // backup.
        Backup_OnPlay(m_start + quarter * 900);
    };
    for (int i = 0; i < 10; ++i) play(i);
    const std::string oldest = names().back();
    ASSERT_TRUE(Backup_RequestRestore(oldest));
    // Three more backups would normally push out 0, 1 and 2, but 0 is awaited by the request and
    // must outlast the limit.
    for (int i = 10; i < 13; ++i) play(i);
    EXPECT_EQ(Backup_ReadPendingRestore(), oldest);
}
