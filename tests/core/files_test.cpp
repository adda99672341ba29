/*
 * Checks reading, writing, copying, deleting and locking on a real file system, including killed
 * writers, full disks, links and pipes. Most tests work in a scratch folder and look at it from
 * outside: `textOf` reads what a file holds now, and `entriesOf` shows whether a temporary file
 * was left beside it. A whole write must leave either the old content or the new one, whatever
 * interrupts it.
 */
#include "core/files.h"
#include "tests/support/mounts.h"
#include "tests/support/work_folder.h"

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <random>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

// Gives "(none)" for a file that can't be read, so that it differs from an empty one. Files above
// 64 MiB count as unreadable too.
static std::string textOf(const std::string& path) {
    const auto data = File_ReadWhole(path, 64 << 20);
    return data ? std::string(data->begin(), data->end()) : "(none)";
}

static std::size_t entriesOf(const ScratchFolder& folder) { return std::distance(fs::directory_iterator(folder.path()), {}); }

TEST(Files, WriteReadsBackAndLeavesNothingBeside) {
    const ScratchFolder folder;
    const std::string target = folder / "save \xC3\xA9";
    // The empty text comes after a longer one and the long one after the empty one, so nothing of
    // an earlier version may remain.
    for (const std::string& text : {std::string("first"), std::string(), std::string(300000, 'x')}) {
        EXPECT_EQ(File_WriteTextWhole(target, text), FileError::None);
        EXPECT_EQ(textOf(target), text);
    }
    EXPECT_EQ(entriesOf(folder), 1u);
    // The rights must survive a write. A new file put in the old one's place would otherwise get
    // the usual rights, and others might read it.
    fs::permissions(target, fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(File_WriteTextWhole(target, "private"), FileError::None);
    EXPECT_EQ(fs::status(target).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST(Files, FailuresTellTheirReasonAndKeepTheOldFile) {
    const ScratchFolder folder;
    EXPECT_EQ(File_WriteTextWhole(folder / "none/save", "x"), FileError::Missing);
    // The byte FF can't occur in UTF-8, so this is no valid name.
    EXPECT_NE(File_WriteTextWhole(folder / "bad\xFF", "x"), FileError::None);
    fs::create_directories(folder / "taken/inside");
    // A folder that isn't empty has the file's name. The write succeeds by moving it aside, not by
    // deleting it.
    EXPECT_EQ(File_WriteTextWhole(folder / "taken", "x"), FileError::None);
    EXPECT_EQ(entriesOf(folder), 2u) << "the folder has another name now";
    fs::create_directory(folder / "inside");

    FileError error;
    File_WriteTextWhole(folder / "ten", "0123456789");
    EXPECT_TRUE(File_ReadWhole(folder / "ten", 10, &error));
    // The limit is the largest size allowed: ten bytes pass with 10 and fail with 9.
    EXPECT_FALSE(File_ReadWhole(folder / "ten", 9, &error));
    EXPECT_EQ(error, FileError::TooLarge);
    EXPECT_FALSE(File_ReadWhole(folder / "no", 9, &error));
    EXPECT_EQ(error, FileError::Missing);
    EXPECT_FALSE(File_ReadWhole(folder / "inside", 9, &error));
}

TEST(Files, TemporaryNamesRunOutAtSixtyFour) {
    const ScratchFolder folder;
    std::string name;
    std::vector<std::FILE*> files;
    while (std::FILE* file = File_CreateTempUnique(folder / "disc", name)) files.push_back(file);
    EXPECT_EQ(files.size(), 64u);
    // The failed call that ended the loop has also emptied the name.
    EXPECT_EQ(name, "");
    for (std::FILE* file : files) std::fclose(file);
}

// Each version of the file repeats one letter and has another length.
[[noreturn]] static void writeForEver(const std::string& target) {
    // The lengths run from 1000 to 300999: version 1 has 1000 + 7919 = 8919 times the letter b.
    // Never returning also keeps the child out of the rest of the test.
    for (unsigned i = 0;; ++i) File_WriteTextWhole(target, std::string(1000 + i * 7919 % 300000, static_cast<char>('a' + i % 26)));
}

TEST(Files, KilledWriterLeavesOneWholeFile) {
    const ScratchFolder folder;
    const std::string target = folder / "save";
    ASSERT_EQ(File_WriteTextWhole(target, "start"), FileError::None);
    // A fixed start gives the same pauses in each run, all below 20 ms.
    std::minstd_rand random(1);
    const char* asked = std::getenv("VEK_TEST_KILLS");  // number of kills, set by hand for a long run
    for (int kills = asked ? std::atoi(asked) : 40; kills > 0; --kills) {
        const pid_t child = fork();
        if (child == 0) writeForEver(target);
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 20000));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::string text = textOf(target);
        // Wraps around to a huge number for texts under 1000 bytes. "start" is therefore compared
        // first, and an empty or missing file fails the range check before `text[0]` is looked at.
        const std::size_t number = text.size() - 1000;
        ASSERT_TRUE(text == "start" || (number < 300000 && text == std::string(text.size(), text[0]))) << text.size() << " bytes";
        ASSERT_LE(entriesOf(folder), 2u);  // at most one temporary file is left, and the next write uses it again
    }
    // A write that isn't disturbed also clears away what the last killed one left.
    EXPECT_EQ(File_WriteTextWhole(target, "end"), FileError::None);
    EXPECT_EQ(entriesOf(folder), 1u);
}

TEST(Files, WritersSideBySideNeverMix) {
    const ScratchFolder folder;
    const std::string target = folder / "save";
    std::vector<std::jthread> writers;
    for (char letter = 'a'; letter < 'e'; ++letter)
        writers.emplace_back([=] {
            for (int i = 0; i < 50; ++i) EXPECT_EQ(File_WriteTextWhole(target, std::string(50000, letter)), FileError::None);
        });
    // Destroying a `jthread` joins it, so the writers are done before the file is looked at.
    writers.clear();
    // Any of the four may have been last, so the first letter tells which text must be there
    // whole.
    EXPECT_EQ(textOf(target), std::string(50000, textOf(target)[0]));
    EXPECT_EQ(entriesOf(folder), 1u);
}

TEST(Files, FullDiskIsToldAndLosesNothing) {
    const ScratchFolder folder;
    // Declared after the folder, so it is destroyed, and the disk unmounted, before the folder is
    // removed.
    const TestMount disk = TestMount::smallDisk(folder.path(), "size=256k");
    if (!disk) GTEST_SKIP() << "no small disk can be mounted here";
    const std::string target = folder / "save", old(100000, 'o');
    EXPECT_EQ(File_WriteTextWhole(target, old), FileError::None);
    // Old and new content must fit side by side: 100000 + 200000 bytes are more than the disk's
    // 262144. The old file stays until the new one is complete.
    EXPECT_EQ(File_WriteTextWhole(target, std::string(200000, 'n')), FileError::Full);
    EXPECT_EQ(textOf(target), old);
    EXPECT_FALSE(File_CopyNew("/proc/self/exe", folder / "copy"));
    EXPECT_EQ(entriesOf(folder), 1u);
    // 300000 bytes wouldn't fit even alone. Overwriting works on the file itself, yet it must find
    // this out before the old content is harmed.
    EXPECT_EQ(File_Overwrite(target, Bytes_Of(std::string(300000, 'n'))), FileError::Full);
    EXPECT_EQ(textOf(target), old);
    EXPECT_EQ(File_Overwrite(target, Bytes_Of("short")), FileError::None);
    // The file must also become shorter, or the rest of the old letters would follow.
    EXPECT_EQ(textOf(target), "short");
    // The failed attempts must not have kept any space: two files of 100000 bytes fit again.
    EXPECT_EQ(File_WriteTextWhole(target, std::string(100000, 'n')), FileError::None);
}

TEST(Files, LinksAreWrittenThrough) {
    const ScratchFolder folder;
    fs::create_directories(folder / "cloud");
    fs::create_symlink("cloud/save", folder / "save");  // the link's target doesn't exist yet
    // A link to a link, so the whole chain has to be followed to the file in `cloud`.
    fs::create_symlink(folder / "save", folder / "second");
    for (const char* name : {"save", "second"}) {
        EXPECT_EQ(File_WriteTextWhole(folder / name, name), FileError::None);
        EXPECT_TRUE(fs::is_symlink(folder / name));
        EXPECT_EQ(textOf(folder / "cloud/save"), name);
    }
    // A link to itself must end in an error and not in an endless search.
    fs::create_symlink("round", folder / "round");
    EXPECT_NE(File_WriteTextWhole(folder / "round", "x"), FileError::None);
}

// A link in the game's folder may come from a stranger, and writing through it could change any file of the player.
TEST(Files, LinksToFilesOfAnotherNameAreReplaced) {
    const WorkFolder folder;
    // Writes through a stream and reports success only if opening, writing and closing all worked.
    const auto stream = [](const char* path, const char* mode) {
        std::FILE* const file = Plat_Open(path, mode);
        return file && std::fputs("x", file) >= 0 && std::fclose(file) == 0;
    };
    const std::function<bool(const char*)> ways[] = {[](const char* path) { return File_WriteTextWhole(path, "x") == FileError::None; },
                                                     [&](const char* path) { return stream(path, "wb"); },
                                                     [&](const char* path) { return stream(path, "ab"); }};
    for (const auto& write : ways) {
        fs::remove_all("saves");
        // Emptied for each way of writing, since "ab" would add to the x of the round before.
        folder.write("home/save", "");
        fs::create_directories("saves");
        // This link leads to a file of another name and must be replaced. The next one keeps its
        // name and must be followed.
        fs::create_symlink("../home/profile", "saves/notes");
        fs::create_symlink("../home/save", "saves/save");
        EXPECT_TRUE(write("saves/notes") && write("saves/save"));
        // One x is in the new file `saves/notes`, the other went through the link into
        // `home/save`.
        EXPECT_EQ(folder.read("saves/notes") + folder.read("home/save"), "xx");
        EXPECT_TRUE(fs::is_symlink("saves/save"));
        EXPECT_FALSE(fs::exists("home/profile"));
    }
    fs::remove("saves/notes");
    fs::create_symlink("../home/profile", "saves/notes");
    testing::internal::CaptureStdout();
    // The second round finds `saves/notes` as a plain file and has nothing to tell. The link
    // `saves/save` is never mentioned.
    for (int i = 0; i < 2; ++i) ways[0]("saves/notes"), ways[0]("saves/save");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "[VEK] saves/notes was a link. It is a file of its own now\n") << "the player hears of it once";
}

TEST(Files, NobodyWaitsAtAPipe) {
    const ScratchFolder folder;
    ASSERT_EQ(mkfifo((folder / "pipe").c_str(), 0600), 0);
    // Opening a pipe normally waits for somebody at its other end. Nobody is there, so a plain
    // open would hang the test.
    EXPECT_FALSE(File_ReadWhole(folder / "pipe", 10));
    for (const char* mode : {"rb", "r+b", "wb", "a"}) EXPECT_FALSE(Plat_Open(folder / "pipe", mode)) << mode;
    // It never ends, so its size can't be relied on to stop the reading.
    EXPECT_FALSE(File_ReadWhole("/dev/zero", 10)) << "nor at a device";
}

TEST(Files, TreesGoWithoutTheirLinksTargets) {
    const ScratchFolder folder;
    // Creates `a/b/c` but not the last part, which is taken as a file's name.
    ASSERT_TRUE(Dir_CreateParents(folder / "a/b/c/file"));
    // A folder that exists already counts as success, but a file of that name, as below, doesn't.
    EXPECT_TRUE(Dir_Create(folder / "a"));
    EXPECT_EQ(File_WriteTextWhole(folder / "kept", "x"), FileError::None);
    EXPECT_FALSE(Dir_Create(folder / "kept"));
    EXPECT_FALSE(Dir_CreateParents(folder / "kept/b"));
    // Leads back to the scratch folder. If deleting followed it, `kept` would be lost as well.
    fs::create_symlink(folder.path(), folder / "a/b/up");
    // Deleting must also manage names that aren't valid UTF-8.
    std::ofstream(folder / "a/b/not\xFFutf8") << "x";
    EXPECT_TRUE(Dir_DeleteTree(folder / "a"));
    for (const char* never : {"", ".", "memcards"}) EXPECT_FALSE(Dir_DeleteTree(never));
    EXPECT_EQ(entriesOf(folder), 1u);
    EXPECT_TRUE(File_CopyNew(folder / "kept", folder / "copy"));
    // The copy exists by now, and `File_CopyNew` doesn't replace a file.
    EXPECT_FALSE(File_CopyNew(folder / "kept", folder / "copy"));
    EXPECT_TRUE(File_IsRegular(folder / "copy"));
    EXPECT_FALSE(File_IsRegular(folder.path()));
}

TEST(Files, ACopyTakesNoMoreSpaceThanItsFile) {
    const ScratchFolder folder;
    const std::string text = std::string(5000, 'a') + std::string(3'000'001, '\0');
    std::ofstream(folder / "sparse") << text.substr(0, 5000);
    // Lengthening the file leaves a hole, which reads as zeros without taking up space.
    fs::resize_file(folder / "sparse", text.size());
    EXPECT_TRUE(File_CopyNew(folder / "sparse", folder / "copy"));
    // Not `EXPECT_EQ`, which would print megabytes of text on a failure.
    EXPECT_TRUE(textOf(folder / "copy") == text);
    struct stat copy;
    ASSERT_EQ(stat((folder / "copy").c_str(), &copy), 0);
    // `st_blocks` counts units of 512 bytes. Written out in full, the copy would take about 3 MB.
    EXPECT_LT(copy.st_blocks * 512, 100'000);
}

TEST(Files, OneSeparatorBetweenFolderAndName) {
    EXPECT_EQ(Path_Join("a", "b"), "a/b");
    EXPECT_EQ(Path_Join("a/", "b"), "a/b");
    // The backslash is an ordinary character of a name here, so a separator is still added.
    EXPECT_EQ(Path_Join("a\\", "b"), "a\\/b");
    // If either part is empty, the result is empty, so a missing folder can't turn into a path
    // from the root.
    EXPECT_EQ(Path_Join("", "b") + Path_Join("a", ""), "");
}

TEST(Files, LockIsHeldAgainstEverybodyElse) {
    const ScratchFolder folder;
    LockFile first, second;
    EXPECT_EQ(first.open(folder / "lock"), PlatLock::Held);
    // Both locks belong to this process, so the lock must hold between two objects and not just
    // between processes.
    EXPECT_EQ(second.open(folder / "lock"), PlatLock::Busy);
    EXPECT_FALSE(second.held());
    first.close();
    EXPECT_EQ(second.open(folder / "lock"), PlatLock::Held);
    // A missing folder is an error and must not look like a lock that somebody else holds.
    EXPECT_EQ(first.open(folder / "none/lock"), PlatLock::Error);
}

TEST(Files, ALockNeedsNoRightsToItsFile) {
    constexpr uid_t Nobody = 65534;
    const ScratchFolder folder;
    // The test may go on as another user, who must be able to work in this folder.
    fs::permissions(folder.path(), fs::perms::all);
    for (const auto rights : {fs::perms(0444), fs::perms::none}) {
        std::ofstream(folder / "lock") << "sent";
        fs::permissions(folder / "lock", rights);
        const bool isRoot = geteuid() == 0;  // root could open the file without any rights, so the test becomes another user
        ASSERT_TRUE(!isRoot || seteuid(Nobody) == 0);
        LockFile first, second;
        EXPECT_EQ(first.open(folder / "lock"), PlatLock::Held);
        EXPECT_EQ(second.open(folder / "lock"), PlatLock::Busy);
        // Back to root before the next round changes the file's rights and before the folder is
        // removed.
        ASSERT_TRUE(!isRoot || seteuid(0) == 0);
    }
}
