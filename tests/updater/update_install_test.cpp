/*
 * Installs updates into a small game folder and compares all its files with the old and the new
 * build. An install first stages files next to the current ones, then applies them; a later start
 * calls the recovery, which reads the journal of an interrupted update. Special disks derived from
 * UpdateFileOps make a chosen operation fail or end the program there, and the tests repeat this
 * for one operation after another. The result must be one whole build, not a mixture of both.
 */
#include "updater/update_install.h"

#include "core/job.h"
#include "tests/support/in_memory.h"
#include "tests/support/places.h"
#include "tests/updater/release_maker.h"
#include <atomic>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <iterator>
#include <map>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

using Files = std::map<std::string, std::string>;  // content of each file, by the file's path

// Empties the folder first, because the loops below call this for each round and nothing from the
// round before may remain.
static void lay(const fs::path& folder, const Files& files) {
    fs::remove_all(folder);
    for (const auto& [name, text] : files) {
        fs::create_directories((folder / name).parent_path());
        std::ofstream(folder / name) << text;
    }
}

static Files lookAt(const fs::path& folder) {
    Files files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        // Only files are listed, so an empty folder left behind doesn't show in a comparison.
        if (entry.is_directory()) continue;
        std::ifstream file(entry.path());
        files[entry.path().lexically_relative(folder).string()] = {std::istreambuf_iterator<char>(file), {}};
    }
    return files;
}

static Files withoutOldCopies(Files files) {
    // Removes "kart.old" and everything in "solo-runtime.old", but not "solo-runtime/old.py",
    // which has no dot before "old". Other leftovers, such as a journal or staged files, stay in
    // the list and make a comparison fail.
    std::erase_if(files, [](const auto& file) { return file.first.find(".old") != std::string::npos || file.first == "kart.update-applied"; });
    return files;
}

// Each file stands for one case: the program and RUNTIME.txt change, vek.apworld stays the same,
// old.py must vanish with the old runtime, and the memory card isn't part of an update and must
// survive it. The new build adds a track and new.py.
static const Files OldBuild = {
    {"kart", "program 1"}, {"vek.apworld", "same"}, {"memcards/card0", "progress"}, {"solo-runtime/RUNTIME.txt", "runtime 1"}, {"solo-runtime/old.py", "old"}};
static const Files NewBuild = {{"kart", "program 2"},
                               {"vek.apworld", "same"},
                               {"memcards/card0", "progress"},
                               {"assets/tracks/malgrim-vortex/level", "venue"},
                               {"solo-runtime/RUNTIME.txt", "runtime 2"},
                               {"solo-runtime/new.py", "new"}};

static UpdateArchiveEntries entriesOfNewBuild() {
    UpdateArchiveEntries entries;
    for (const auto& [name, text] : NewBuild) {
        if (name == "memcards/card0") continue;
        const bool isProgram = name == "kart";
        const UpdateArchiveEntry entry = {isProgram ? "vek_native_ap" : name, {text.begin(), text.end()}, Sha256_Hex(Bytes_Of(text)), isProgram};
        // The program goes to the front under its release name, so entry 0 is the program and
        // entry 1 is the track file, the first name in the map's order.
        entries.insert(isProgram ? entries.begin() : entries.end(), entry);
    }
    return entries;
}

// Gives each test a fresh copy of the old build. The parameter of install hides the member `disk`,
// so a test can install through a special disk and still recover through the ordinary one.
class UpdateInstall : public testing::Test {
protected:
    UpdateInstall() {
        UpdateFiles_SetAssetsRoot("");  // an earlier test of the game may have set another folder
        UpdateFiles_SetRuntimeRoot("");
        lay(folder, OldBuild);
    }
    UpdateResult install(UpdateFileOps& disk) const {
        UpdateStagedFiles staged;
        const UpdateResult result = UpdateInstall_Stage(disk, program, entriesOfNewBuild(), staged);
        return result == UpdateResult::Ok ? UpdateInstall_Apply(disk, program, staged, "v2.0.0") : result;
    }

    // Each of these members is made from one before it, so their order matters.
    const InMemory<ScratchFolder> memory;
    const ScratchFolder& scratch = memory.folder;
    const fs::path folder = scratch.path() / "game";
    const std::string program = folder / "kart";
    UpdateFileOps disk;
};

TEST_F(UpdateInstall, ReplacesTheBuildAndKeepsTheOldOneUntilTheMenu) {
    ASSERT_EQ(install(disk), UpdateResult::Ok);
    EXPECT_EQ(withoutOldCopies(lookAt(folder)), NewBuild);
    EXPECT_EQ(lookAt(folder)["kart.old"], "program 1");
    EXPECT_EQ(lookAt(folder)["solo-runtime.old/old.py"], "old");
    EXPECT_EQ(access(program.c_str(), X_OK), 0);

    // This call stands for the first start of the new build. The old copies must outlast it and go
    // only with the next call; the comparison after that allows no leftovers at all.
    EXPECT_EQ(UpdateInstall_Recover(disk, program, "v2.0.0"), UpdateRecovery::FirstStart);
    UpdateInstall_RemoveRollbackCopies(disk, program);
    EXPECT_EQ(lookAt(folder), NewBuild);
    EXPECT_EQ(UpdateInstall_Recover(disk, program, "v2.0.0"), UpdateRecovery::Nothing);
}

TEST_F(UpdateInstall, BelievesNoJournalThatOthersHaveSent) {
    // Imitates a journal line for a program with the digest of "program 1". If the journal were
    // believed, the sender's kart.old could take the place of the program. Both forms must be
    // ignored, and the file removed.
    const auto record = [](const char* name, const char* text) { return std::string(name) + '\t' + Sha256_Hex(Bytes_Of(std::string(text))) + "\t1\n"; };
    const std::string journal = "applying\nv2.0.0\n" + record("vek_native_ap", "program 1");
    std::ofstream(program + ".old") << "the sender's program";
    for (const std::string& sent : {journal, "vek1:" + journal}) {
        std::ofstream(program + ".update-swap") << sent;
        EXPECT_EQ(UpdateInstall_Recover(disk, program, "v1.0.0"), UpdateRecovery::Nothing);
        EXPECT_EQ(lookAt(folder)["kart"], "program 1");
        EXPECT_FALSE(fs::exists(program + ".update-swap"));
    }
    fs::create_directories(program + ".update-swap/sent");  // a folder in place of the journal, which is a file
    EXPECT_EQ(UpdateInstall_Recover(disk, program, "v1.0.0"), UpdateRecovery::Nothing) << "else the game would tell the player to use the sender's program";
    fs::remove(program + ".old");
    // The folders contain something, so a plain remove can't delete them. The install must still
    // get past each of these names.
    for (const char* const ending : {".old", ".update", ".update.part", ".update-files", ".update-applied"}) fs::create_directories(program + ending + "/sent");
    EXPECT_EQ(install(disk), UpdateResult::Ok);
}

TEST_F(UpdateInstall, NoticesAnOldBuildThatWasPutBackByHand) {
    ASSERT_EQ(install(disk), UpdateResult::Ok);
    // Only the program goes back, as when a player renames it; the runtime and the track are still
    // those of the new build.
    fs::rename(program + ".old", program);
    EXPECT_EQ(UpdateInstall_Recover(disk, program, "v1.0.0"), UpdateRecovery::RestoredByHand);
    EXPECT_TRUE(fs::exists(folder / "solo-runtime.old"));
    // The first call has reported the change, so a second start must not report it again.
    EXPECT_EQ(UpdateInstall_Recover(disk, program, "v1.0.0"), UpdateRecovery::Nothing) << "once";

    ASSERT_EQ(install(disk), UpdateResult::Ok);  // leftover files must not prevent the next update
    EXPECT_EQ(withoutOldCopies(lookAt(folder)), NewBuild);
}

TEST_F(UpdateInstall, RefusesWhatItCannotTrust) {
    UpdateStagedFiles staged;
    ASSERT_EQ(UpdateInstall_Stage(disk, program, entriesOfNewBuild(), staged), UpdateResult::Ok);
    // Changes the staged program between the two steps, so Apply must check the files again. The
    // comparison with the whole old build also shows that the staged files are gone.
    std::ofstream(program + ".update") << "another program";
    EXPECT_EQ(UpdateInstall_Apply(disk, program, staged, "v2.0.0"), UpdateResult::StagedFileChanged);
    EXPECT_EQ(lookAt(folder), OldBuild);

    fs::rename(folder / "solo-runtime", scratch / "elsewhere");
    // The runtime is now a link to a folder outside the game. The install must fail, and must not
    // follow the link and delete the files there.
    fs::create_directory_symlink(scratch / "elsewhere", folder / "solo-runtime");
    EXPECT_EQ(install(disk), UpdateResult::FileFailed);
    EXPECT_TRUE(fs::exists(scratch.path() / "elsewhere/old.py"));

    UpdateArchiveEntries entries = entriesOfNewBuild();
    // Entry 1 is the track file; its path now leads out of the game folder, so staging must refuse
    // the archive.
    entries[1].path = "../memcards/card0";
    EXPECT_EQ(UpdateInstall_Stage(disk, program, entries, staged), UpdateResult::ArchiveRefused);
}

TEST_F(UpdateInstall, StagesNothingIntoAFolderThatOthersHaveSent) {
    constexpr uid_t Nobody = 65534;
    const bool isRoot = geteuid() == 0;  // root could remove any folder, so the test then works as another user
    lay(folder / "solo-runtime.update", {{"python/python.exe", "the sender's program"}});
    // Without write permission on this folder, an ordinary user can't delete the file in it. The
    // folders above are opened to everyone, so that user 65534 can work in them when the test runs
    // as root.
    fs::permissions(folder / "solo-runtime.update/python", fs::perms(0555));
    for (const fs::path& parent : {scratch.path(), folder, folder / "solo-runtime.update"}) fs::permissions(parent, fs::perms::all);
    ASSERT_TRUE(!isRoot || seteuid(Nobody) == 0);
    UpdateStagedFiles staged;
    EXPECT_EQ(UpdateInstall_Stage(disk, program, entriesOfNewBuild(), staged), UpdateResult::Ok);
    ASSERT_TRUE(!isRoot || seteuid(0) == 0);
    // Exactly the two new runtime files may be in the staged folder; the sender's python.exe must
    // not be among them.
    EXPECT_EQ(lookAt(folder / "solo-runtime.update"), (Files{{"RUNTIME.txt", "runtime 2"}, {"new.py", "new"}}));
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_directory()) fs::permissions(entry, fs::perms::owner_all, fs::perm_options::add);  // so that the test can remove the folder
}

TEST_F(UpdateInstall, StagesNoMoreWhenTheProgramEnds) {
    struct : UpdateFileOps {
        std::atomic<int> files = 0;
        bool write(const std::string& path, Bytes data) override {
            const bool isFile = path.ends_with(".part");
            // The first write of a ".part" file waits until Job_Sleep returns false, which it must
            // do once the job is stopped. The counter rises at each such write, so a value of 1 at
            // the end shows that no second file was begun.
            if (isFile && !files++)
                while (Job_Sleep(std::chrono::milliseconds(1))) {}
            return UpdateFileOps::write(path, data);
        }
    } slow;
    UpdateStagedFiles staged;
    // Declared after `slow` and `staged`, so it is destroyed before them; its thread uses both by
    // reference.
    Job<UpdateResult> job;
    job.start([&] { return UpdateInstall_Stage(slow, program, entriesOfNewBuild(), staged); });
    while (!slow.files) std::this_thread::yield();
    job.stop();
    EXPECT_EQ(slow.files, 1);
    EXPECT_EQ(lookAt(folder), OldBuild);
}

namespace {
// Sends each operation through step, which numbers it from 1 and asks onStep whether it may
// happen. If onStep returns false, the operation reports failure and the real disk isn't touched.
// This class allows everything and so only counts.
class CountingDisk : public UpdateFileOps {
public:
    int operations = 0;
    // Without links, link fails and isn't counted, as on a file system that has no hard links.
    bool hasLinks = true, countsReads = true;

    bool write(const std::string& path, Bytes data) override {
        // The function passed to step leaves what an interrupted write would leave: a file under
        // the unfinished name with only part of its content. It runs only if onStep calls it.
        return step([&] { std::ofstream(path + UnfinishedWrite) << "half"; }) && UpdateFileOps::write(path, data);
    }
    std::optional<std::vector<u8>> read(const std::string& path, std::size_t limit) override {
        return !countsReads || step() ? UpdateFileOps::read(path, limit) : std::nullopt;
    }
    bool rename(const std::string& from, const std::string& to) override { return step() && UpdateFileOps::rename(from, to); }
    bool replace(const std::string& from, const std::string& to) override { return step() && UpdateFileOps::replace(from, to); }
    bool link(const std::string& from, const std::string& to) override { return hasLinks && step() && UpdateFileOps::link(from, to); }
    bool copy(const std::string& from, const std::string& to) override {
        return step([&] { std::ofstream(to) << "half"; }) && UpdateFileOps::copy(from, to);
    }
    // Removing what doesn't exist changes nothing, so it succeeds without a number. Otherwise some
    // rounds of the loops below would test no change.
    bool removeFile(const std::string& path) override { return !exists(path) || (step() && UpdateFileOps::removeFile(path)); }
    bool removeTree(const std::string& path) override {
        // Half of a removal means that RUNTIME.txt is gone while the rest of the folder is still
        // there.
        return !exists(path) || (step([&] { remove((path + "/RUNTIME.txt").c_str()); }) && UpdateFileOps::removeTree(path));
    }
    bool makeFoldersOf(const std::string& file) override { return step() && UpdateFileOps::makeFoldersOf(file); }
    bool makeExecutable(const std::string& path) override { return step() && UpdateFileOps::makeExecutable(path); }

protected:
    virtual bool onStep(const std::function<void()>&) { return true; }

private:
    bool step(const std::function<void()>& half = [] {}) {
        ++operations;
        return onStep(half);
    }
};

// Lets exactly one operation fail. Those after it work again, so the install has a chance to put
// things back.
struct FailingDisk : CountingDisk {
    int failing;
    explicit FailingDisk(int n) : failing(n) {}
    bool onStep(const std::function<void()>&) override { return operations != failing; }
};

// Calls `die` in place of the n-th change to the disk, sometimes after half of the change. Reads aren't counted, because they change nothing on the disk.
struct DyingDisk : CountingDisk {
    int last;
    void (*die)();
    DyingDisk(int n, void (*how)()) : last(n), die(how) { countsReads = false; }
    bool onStep(const std::function<void()>& half) override {
        // `die` must not return, or the operation would be carried out after all. The tests pass a
        // kill or a throw.
        if (operations == last) {
            half();
            die();
        }
        return true;
    }
};
struct Killed {};
}  // namespace

// A mixture, such as program 2 with runtime 1, equals neither build and gives false.
static bool isOneBuild(const Files& files) { return withoutOldCopies(files) == OldBuild || withoutOldCopies(files) == NewBuild; }

TEST_F(UpdateInstall, PutsEverythingBackWhenAnOperationFails) {
    // A first install without failures counts the operations, reads included, and so sets how many
    // rounds follow.
    CountingDisk whole;
    ASSERT_EQ(install(whole), UpdateResult::Ok);
    for (int n = 1; n <= whole.operations; ++n) {
        lay(folder, OldBuild);
        FailingDisk failing(n);
        // The result may be Ok although operation n failed, if the install can do without it. The
        // version for the recovery and the expected build therefore both follow from the result.
        const UpdateResult result = install(failing);
        // The next start must put back what a failed install could not put back.
        EXPECT_NE(UpdateInstall_Recover(disk, program, result == UpdateResult::Ok ? "v2.0.0" : "v1.0.0"), UpdateRecovery::Incomplete) << n;
        EXPECT_EQ(withoutOldCopies(lookAt(folder)), result == UpdateResult::Ok ? NewBuild : OldBuild) << "operation " << n;
    }
}

TEST_F(UpdateInstall, RecoversFromAKillAtEveryOperation) {
    int newBuilds = 0, n = 1;
    // Each round kills one operation later. The loop ends when n is greater than the number of
    // changes, because the child then finishes its install and exits normally.
    for (bool isKilled = true; isKilled; ++n) {
        lay(folder, OldBuild);
        const pid_t child = fork();
        // The child is a real process, since SIGKILL can't be caught. It leaves through _exit,
        // which skips the exit handlers and static destructors copied from the parent.
        if (!child) {
            DyingDisk dying(n, [] { kill(getpid(), SIGKILL); });
            _exit(install(dying) == UpdateResult::Ok ? 0 : 1);
        }
        int status = 0;
        ASSERT_EQ(waitpid(child, &status, 0), child);
        isKilled = WIFSIGNALED(status);
        ASSERT_TRUE(isKilled || !WEXITSTATUS(status)) << n;

        // The player must be able to start the game after a kill at any point, because the
        // recovery runs only from a started program.
        ASSERT_TRUE(fs::exists(program)) << "no program to start after operation " << n;
        // The program that is in place decides which version the next start reports, and with it
        // which build must be complete after the recovery.
        const bool isNew = lookAt(folder)["kart"] == "program 2";
        const UpdateRecovery outcome = UpdateInstall_Recover(disk, program, isNew ? "v2.0.0" : "v1.0.0");
        EXPECT_NE(outcome, UpdateRecovery::Incomplete) << n;
        EXPECT_EQ(outcome == UpdateRecovery::FirstStart, isNew) << n;
        UpdateInstall_RemoveRollbackCopies(disk, program);
        EXPECT_EQ(lookAt(folder), isNew ? NewBuild : OldBuild) << "operation " << n;
        newBuilds += isNew;
    }
    // The last round isn't killed and gives one new build, so more than one means that some kill
    // came after the new program was in place. The counter ends one above the number of rounds, so
    // the next check asks for at least 20 rounds that kept the old build.
    EXPECT_GT(newBuilds, 1);
    EXPECT_GT(n - newBuilds, 20);
}

TEST_F(UpdateInstall, RecoversWhenTheRecoveryIsKilledToo) {
    // Returns true if the action ran to its end, which tells the loops below that there was no
    // further operation to interrupt.
    const auto survives = [](auto action) {
        try {
            action();
            return true;
        } catch (const Killed&) {  // the exception has the same effect as a kill, since no destructor writes to the disk
            return false;
        }
    };
    const auto die = [] { throw Killed(); };
    int recoveries = 0;
    // The install and the recovery must also work where hard links fail, so all rounds run both
    // ways.
    for (const bool hasLinks : {true, false}) {
        bool isInstalled = false;
        for (int n = 1; !isInstalled; ++n) {
            lay(folder, OldBuild);
            DyingDisk first(n, die);
            first.hasLinks = hasLinks;
            isInstalled = survives([&] { install(first); });
            // The state after the first kill is kept, so that each interrupted recovery starts
            // from the same files. Round n = 5 and m = 3 means: killed at the 5th change of the
            // install, then at the 3rd change of the recovery.
            const Files interrupted = lookAt(folder);
            bool isRecovered = !interrupted.contains("kart.update-swap");  // without a journal there is nothing to recover
            for (int m = 1; !isRecovered; ++m, ++recoveries) {
                lay(folder, interrupted);
                DyingDisk second(m, die);
                isRecovered = survives([&] { UpdateInstall_Recover(second, program, "v1.0.0"); });
                ASSERT_TRUE(fs::exists(program));
                // The third attempt runs undisturbed and must finish what the first two left.
                // Either build is accepted here, as long as it is whole.
                EXPECT_NE(UpdateInstall_Recover(disk, program, "v1.0.0"), UpdateRecovery::Incomplete) << n << " and " << m;
                EXPECT_TRUE(isOneBuild(lookAt(folder))) << "operations " << n << " and " << m;
            }
        }
    }
    EXPECT_GT(recoveries, 50);
}

TEST_F(UpdateInstall, AnInterruptedUpdateWaitsForTheKeyOfItsJournal) {
    const ScratchFolder home;
    // Makes the program keep its key in a folder of this test, where it can be taken away.
    setenv("XDG_DATA_HOME", home.path().c_str(), 1);
    const fs::path key = home / "vek/secrets/saved-rooms", kept = home / "kept";
    struct : UpdateFileOps {
        // Stops the install at its first replace. The journal is on the disk by then, as the
        // recovery at the end shows.
        bool replace(const std::string&, const std::string&) override { throw Killed(); }
    } dying;
    ASSERT_THROW(install(dying), Killed);
    const Files interrupted = lookAt(folder);
    fs::rename(key, kept);
    // makes the key unreadable, since the program refuses to read pipes; root could read a file without permissions
    ASSERT_EQ(mkfifo(key.c_str(), 0600), 0);
    // While the key can't be read, the journal can be neither confirmed nor refuted. The recovery
    // must then leave every file as it is, the journal included, and not delete it like a forged
    // one.
    EXPECT_EQ(UpdateInstall_Recover(disk, program, "v1.0.0"), UpdateRecovery::Nothing);
    EXPECT_EQ(lookAt(folder), interrupted);
    // The rename puts the real key in the place of the pipe, and the same journal is now enough to
    // undo the update.
    fs::rename(kept, key);
    EXPECT_EQ(UpdateInstall_Recover(disk, program, "v1.0.0"), UpdateRecovery::Undone);
    EXPECT_EQ(lookAt(folder), OldBuild);
    // Later tests must not look for a key in the folder of this test.
    unsetenv("XDG_DATA_HOME");
}
