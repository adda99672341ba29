// Tests that links, pipes and devices in the game's folder can't harm other files of the player.
#include "core/file_writer.h"
#include "core/files.h"
#include "tests/support/work_folder.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <map>
#include <span>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace fs = std::filesystem;

static bool s_diskHasLocks = true;
// The program's calls of flock are linked to this definition instead of the C library's. It has to
// reach the kernel by syscall, because calling flock here would call itself without end. The flag
// is shared by all tests and must be true again after use.
extern "C" int flock(int handle, int kind) noexcept {  // replaces the system's function, to imitate a disk without locks
    if (s_diskHasLocks) return int(syscall(SYS_flock, handle, kind));
    errno = ENOLCK;
    return -1;
}

namespace {
// The tests work inside `game` and compare `home` before and after. A file of the player that was
// changed, added or removed shows up as a difference between two maps.
class Door : public testing::Test {
protected:
    void begin() const {  // makes the game's folder anew and, next to it, a folder with other files of the player
        // Leaves the game's folder before it is removed. Plat_ChDir also ends what Plat_Isolate
        // has set, so a round can't limit the next one.
        Plat_ChDir(m_folder.path().string());
        for (const char* name : {"game", "home"}) fs::remove_all(name);
        m_folder.write("home/profile", "mine");
        m_folder.write("home/save", "old");
        m_folder.write("home/kept/save", "old");
        m_folder.write("home/.run/all.d/other", "");
        m_folder.write("home/.run/slot0/save", "old");  // `.run` stands for the player's hidden folders, whose files other programs may run
        m_folder.write("game/memcards/slot0/other", "");
        m_folder.write("game/solo/other", "");
        m_folder.write("game/one/two/three/file", "");
        m_folder.write("game/.run/file", "");  // the game's folder may be the player's home, which has hidden folders
        // The shortcut lies beside both folders and outlives their removal, so it is made only
        // once.
        if (!fs::is_symlink("shortcut")) fs::create_directory_symlink("game", "shortcut");
        Plat_ChDir((m_folder / "game"));
    }
    static void link(const std::string& name, const std::string& target) {
        fs::remove_all(name);
        // The target is given from the folder above the game's, but the system reads a link's text
        // from the folder that has the link. For memcards/slot0 and "home" the text becomes
        // "../../home". The "./" in front gives a name without folders a parent, too.
        fs::create_symlink(fs::proximate(fs::path("..") / target, fs::path("./" + name).parent_path()), name);
    }
    static std::map<std::string, std::string> home() {
        std::map<std::string, std::string> files;
        // Folders are entered with an empty text, so a new or missing one is noticed as well. Only
        // regular files are read, since reading a pipe could wait forever.
        for (const auto& entry : fs::recursive_directory_iterator("../home"))
            files[entry.path().string()] = entry.is_regular_file() ? WorkFolder::read(entry.path().string()) : "";
        return files;
    }
    // All of these name the same file, so a rule that looks only at the text of a path would fail
    // for some. Their number doesn't depend on the path, which lets callers count them with an
    // empty one.
    std::vector<std::string> spellings(const std::string& path) const {
        return {path,
                "./" + path,
                "one/../" + path,
                "../game//" + path,
                m_folder / "game/" + path,
                m_folder / "home/../game/./" + path,
                m_folder / "shortcut/" + path};
    }
    const WorkFolder m_folder;
};

bool stream(const std::string& path, const char* mode) {
    std::FILE* const file = Plat_Open(path, mode);
    // fputs may only fill the buffer, and a failed write can show as late as fclose. So both have
    // to succeed.
    return file && std::fputs("new", file) >= 0 && std::fclose(file) == 0;
}

bool lock(const std::string& path) {
    LockFile file;
    // The LockFile is gone on return, so the answer is only whether the lock could be had at this
    // moment.
    return file.open(path) == PlatLock::Held;
}

bool isListed(const std::string& path) {
    std::vector<PlatEntry> entries;
    return Plat_ListDir(path, entries);
}

bool moveThere(const std::string& path, bool (*move)(const std::string&, const std::string&)) {
    // Made anew for each call, because a move that succeeds takes the file away.
    WorkFolder::write("fresh", "new");
    return move("fresh", path);
}

using Way = bool (*)(const std::string& path);
// Appending keeps the old text, as in "oldnew", which is why the tests look only at the end of a
// file.
constexpr Way Written[] = {[](const std::string& path) { return File_WriteTextWhole(path, "new") == FileError::None; },
                           [](const std::string& path) { return stream(path, "wb"); }, [](const std::string& path) { return stream(path, "a+b"); }};
// Functions that refuse to replace something get a name with "-new", as the file itself is there
// already. The two that only look must stay last: OnlyTheNamedPlacesChangeWhileARunPlays leaves
// them out by their position.
constexpr Way Changed[] = {[](const std::string& path) { return Plat_Remove(path); },
                           [](const std::string& path) { return Plat_MakeDir(path + "-new"); },
                           [](const std::string& path) { return Dir_DeleteTree(path); },
                           [](const std::string& path) { return moveThere(path, Plat_Replace); },
                           [](const std::string& path) { return moveThere(path + "-new", Plat_MoveNew); },
                           [](const std::string& path) { return Plat_AddName("one/two/three/file", path + "-new"); },
                           [](const std::string& path) { return Plat_Replace(path, "taken"); },
                           [](const std::string& path) { return File_WriteNew(path + "-new", Bytes_Of("new")) == FileError::None; },
                           [](const std::string& path) { return File_CopyNew("one/two/three/file", path + "-new"); },
                           [](const std::string& path) { return Plat_AddMode(path, 0111); },
                           [](const std::string& path) { return File_Overwrite(path, Bytes_Of("new")) == FileError::None; },
                           [](const std::string& path) { return isListed(path.substr(0, path.rfind('/'))); },
                           [](const std::string& path) { return lock(path); }};
}  // namespace

TEST_F(Door, ALinkIsWrittenThroughOnlyWherePlayersPutTheirs) {
    // Through changes the target and keeps the link. Replaced puts a file of the game's own in the
    // link's place. Refused writes nothing: there the link is a folder on the way to the file, and
    // a file can't take its place.
    enum Expected { Through, Replaced, Refused };
    // A linked file in a slot needs a target of the same name: home/kept/save is written through,
    // home/profile isn't. The name alone isn't enough, as home/.run/save shows.
    static const struct {
        const char *link, *target, *path;
        Expected expected;
    } cases[] = {{"memcards", "home", "memcards/save", Through},
                 {"memcards", "home", "memcards/kept/save", Through},
                 {"memcards/slot0", "home", "memcards/slot0/save", Through},
                 {"save", "home/save", "save", Replaced},
                 {"memcards/slot0/save", "home/kept/save", "memcards/slot0/save", Through},
                 {"memcards/slot0/save", "home/profile", "memcards/slot0/save", Replaced},
                 {"save", "home/profile", "save", Replaced},
                 {"memcards/slot0/save", "home/.run/save", "memcards/slot0/save", Replaced},
                 {"config.ini", "home/.run/config.ini", "config.ini", Through},
                 {"config.ini", "home/.run/all.d/config.ini", "config.ini", Replaced},
                 {"one/two/three/save", "home/save", "one/two/three/save", Replaced},
                 {"memcards/slot0", "home/.run", "memcards/slot0/save", Refused},
                 {"memcards/slot0", "game/.run", "memcards/slot0/save", Refused},
                 {"memcards/slot0", "home/.run/slot0", "memcards/slot0/save", Through},
                 {"solo", "home", "solo/save", Refused},
                 {"solo/kept", "home", "solo/kept/save", Refused},
                 {"memcards", ".", "memcards/save", Refused},  // the folder above the game's, maybe the player's home
                 {"one/two/three", "home", "one/two/three/save", Refused},
                 {"one/two/three", "home", "one/two/three/kept/save", Refused}};
    for (const auto& [name, target, path, expected] : cases)
        for (std::size_t spelling = 0; spelling < spellings(path).size(); ++spelling)
            for (const Way& write : Written) {
                // Needed in each of the 19 * 7 * 3 rounds, since a write can replace the link or
                // change its target.
                begin();
                link(name, target);
                const auto before = home();
                const std::string spelled = spellings(path)[spelling];
                SCOPED_TRACE(spelled + " by way " + std::to_string(&write - Written) + ", " + name + " leads to " + target);
                EXPECT_EQ(File_ReadText(spelled, 9), expected == Through ? m_folder.read(path) : "") << "the text may be written to the game's folder again";
                EXPECT_EQ(write(spelled), expected != Refused);
                EXPECT_EQ(home() != before, expected == Through);
                EXPECT_EQ(fs::is_symlink(name), expected != Replaced);
                EXPECT_EQ(m_folder.read(path).ends_with("new"), expected != Refused);
            }
}

// realpath fails for a path that is too long, but the system still follows links there.
TEST_F(Door, NoWayIsTooLongToBeLookedAt) {
    begin();
    // Each name stays at 200 or less, under the limit of 255 for one name, and the whole grows to
    // 4071. With "../../" in front and "/link/save" behind it has 4087, which still fits into a
    // link's text below 4096. Only the full path from the root gets too long.
    std::string deep = "deep";
    while (deep.size() < 4050) deep += "/" + std::string(std::min<std::size_t>(200, 4070 - deep.size()), 'd');
    fs::create_directories(deep);
    fs::create_symlink(m_folder / "home/.run", deep + "/link");
    fs::create_symlink("../" + deep + "/link", "memcards/slot1");
    fs::create_symlink("../../" + deep + "/link/save", "memcards/slot0/save");
    const auto before = home();
    for (const char* path : {"memcards/slot1/save", "memcards/slot0/save"})
        for (const Way& write : Written) write(path);
    // Whether these writes fail or replace the link doesn't matter, as long as the player's files
    // stay the same.
    EXPECT_EQ(home(), before);
    std::string levels = "levels";
    for (int i = 0; i < 200; ++i) levels += "/a";
    fs::create_directories(levels);
    // None of the 201 folders is a link. The depth alone is enough to give no answer, while the
    // path above passes with its 22 long names.
    EXPECT_EQ(Plat_Stat(levels).kind, PlatKind::Unknown) << "checking thousands of levels for each file would hold the game for hours";
}

TEST_F(Door, NothingReachesBehindAFolderThatOthersHaveLinked) {
    for (std::size_t spelling = 0; spelling < spellings("").size(); ++spelling)
        for (const Way& change : Changed) {
            begin();
            const std::string own = spellings("one/two/save")[spelling], foreign = spellings("one/two/linked/save")[spelling];
            SCOPED_TRACE(foreign + " by way " + std::to_string(&change - Changed));
            WorkFolder::write("one/two/save", "old");
            // The same change has to work in an ordinary folder first. Otherwise the refusal below
            // could come from a call that fails anyway.
            EXPECT_TRUE(change(own));
            link("one/two/linked", "home");
            const auto before = home();
            EXPECT_FALSE(change(foreign));
            EXPECT_EQ(home(), before);
            // home/save is there, so following the link would find a file. Even looking is
            // refused.
            EXPECT_EQ(Plat_Stat(foreign).kind, PlatKind::Unknown);
            EXPECT_FALSE(Plat_Open(foreign, "rb") || Plat_OpenPlain(foreign));
        }
}

TEST_F(Door, OnlyTheNamedPlacesChangeWhileARunPlays) {
    constexpr std::size_t OnlyLook = 2;  // the last two functions of `Changed`, which list a folder and lock a file
    for (const char* path : {"../home/save", "memcards/save"})
        for (const bool isNamed : {false, true})
            for (const Way& change : std::span(Changed).first(std::size(Changed) - OnlyLook)) {
                begin();
                link("memcards", "home");
                const auto before = home();
                SCOPED_TRACE(std::string(path) + " by way " + std::to_string(&change - Changed));
                // What counts is where a path leads: memcards/save may change when ../home is
                // named, because the link ends there. "fresh" and "taken" are named in both cases,
                // since moving needs them as source or destination.
                Plat_Isolate({isNamed ? "../home" : "run", "fresh", "taken"});
                EXPECT_EQ(change(path), isNamed);
                EXPECT_TRUE(isNamed || home() == before);
            }
    link("debug", "home");
    link("run", "home");
    // Both names lead to `home` by a link, but only the one for debug is accepted.
    Plat_Isolate({"debug/states", "run"});
    EXPECT_TRUE(Dir_Create("debug/states")) << "players may keep the folder debug on another disk";
    EXPECT_EQ(File_WriteTextWhole("run/save", "new"), FileError::RunPlays) << "a link that came with the run";
    EXPECT_TRUE(Dir_Create("one")) << "it is there already";
    // The log can be continued during a run without being named.
    EXPECT_TRUE(stream("vek.log", "ab"));
    EXPECT_EQ(File_WriteTextWhole("config.ini", "new"), FileError::RunPlays);
    // Going to the folder where the program already is ends the isolation, and the same write
    // works again.
    Plat_ChDir(".");
    EXPECT_EQ(File_WriteTextWhole("config.ini", "new"), FileError::None);
}

TEST_F(Door, WritingReplacesPipesDevicesAndSecondNames) {
    // Opening a pipe for writing would wait for a reader, and a device would take the text without
    // keeping it. A second name shares its content with home/profile, so writing in place would
    // change both.
    const struct {
        const char* name;
        void (*put)(const char* path);
    } kinds[] = {{"pipe", [](const char* path) { EXPECT_EQ(mkfifo(path, 0600), 0); }},
                 {"device", [](const char* path) { fs::create_symlink("/dev/pts/ptmx", path); }},
                 {"second name", [](const char* path) { fs::create_hard_link("../home/profile", path); }}};
    for (const auto& [name, put] : kinds)
        for (const Way& write : Written) {
            begin();
            put("vek.log");
            put("vek.log.tmp");  // `File_WriteTextWhole` tries this name first for its temporary file
            SCOPED_TRACE(std::string(name) + " by way " + std::to_string(&write - Written));
            EXPECT_TRUE(write("vek.log"));
            EXPECT_TRUE(m_folder.read("vek.log").ends_with("new"));
            EXPECT_EQ(m_folder.read("../home/profile"), "mine");
        }
    begin();
    // The names run from save.tmp over save.tmp1 to save.tmp99, so the writer has to find one
    // beyond them.
    for (int i = 0; i < 100; ++i) fs::create_directories("save.tmp" + (i ? std::to_string(i) : ""));
    EXPECT_EQ(File_WriteTextWhole("save", "new"), FileError::None) << "folders have the usual names of temporary files";
    // Writing a file below a name makes a folder of it, here where a lock and a text file belong.
    // The slot gets links to such folders instead.
    m_folder.write("vek.lock/sent", "");
    m_folder.write("settings/sent", "");
    for (const char* name : {"memcards/slot0/vek.lock", "memcards/slot0/save"}) {
        fs::create_directories("debug/" + fs::path(name).filename().string());
        link(name, "game/debug/" + fs::path(name).filename().string());
    }
    for (const std::string folder : {"", "memcards/slot0/"})
        EXPECT_TRUE(lock(folder + "vek.lock") && File_WriteTextWhole(folder + (folder.empty() ? "settings" : "save"), "new") == FileError::None)
            << "folders have the names of files";
    // A file, a pipe and a link stand where File_Append needs a folder. The folder `appended` is
    // the opposite case: it stands where a file is needed.
    m_folder.write("records", "sent");
    ASSERT_EQ(mkfifo("replays", 0600), 0);
    link("ap-pending-checks", "home/profile");
    m_folder.write("appended/sent", "");
    EXPECT_TRUE(File_Append("appended", "new"));
    for (const std::string folder : {"records", "replays", "ap-pending-checks"}) {
        EXPECT_TRUE(File_Append(folder + "/room/check", "new")) << "something else has the folder's name";
        EXPECT_EQ(m_folder.read(folder + "/room/check"), "new");
    }
    const auto isKept = [](const fs::directory_entry& entry) { return entry.is_regular_file() && WorkFolder::read(entry.path()) == "sent"; };
    // `records` was a file with this text and is a folder now, so the file must have been moved to
    // another name and not deleted. The iterator doesn't enter folders, so vek.lock/sent and the
    // like aren't counted.
    EXPECT_EQ(std::count_if(fs::directory_iterator("."), {}, isKept), 1);
    link("memcards", "home");
    // Reached by memcards, the file home/save may make room for a folder. The same obstacle in
    // ../home/profile has to stay.
    EXPECT_TRUE(Dir_Create("memcards/save/room"));
    EXPECT_FALSE(Dir_Create("../home/profile/room")) << "this folder isn't the game's";
    LockFile held;
    ASSERT_EQ(held.open("primary.lock"), PlatLock::Held);
    fs::create_hard_link("primary.lock", "snapshot");
    // A file with two names is otherwise replaced by a new one, and a lock on the new file would
    // succeed beside the held one. flock tells two openings apart even within one program, so a
    // single process can test this.
    EXPECT_FALSE(lock("primary.lock")) << "a backup program has given the file another name meanwhile";
    fs::create_hard_link("primary.lock", "second.lock");
    EXPECT_TRUE(lock("second.lock")) << "an archive can contain two locks as one file";
    EXPECT_FALSE(lock("primary.lock"));
    s_diskHasLocks = false;
    EXPECT_TRUE(lock("other.lock") && File_WriteTextWhole("save", "newer") == FileError::None) << "a network disk";
    s_diskHasLocks = true;
    fs::create_hard_link("../home/profile", "twin");
    EXPECT_EQ(File_Overwrite("twin", Bytes_Of("new")), FileError::None);
    // The twin got a file of its own with "new", and the profile still has "mine".
    EXPECT_EQ(m_folder.read("twin") + m_folder.read("../home/profile"), "newmine");
    m_folder.write("sparse", "");  // becomes a file of 200 GiB that takes only a few bytes in an archive
    // This only sets the length and takes no space on disks that know sparse files.
    fs::resize_file("sparse", u64(200) << 30);
    fs::create_hard_link("sparse", "journal");
    EXPECT_TRUE(stream("journal", "ab"));
    // Appending in place would give 200 GiB and 3 bytes. A size of 3 shows that a new, empty file
    // has taken the name.
    EXPECT_EQ(fs::file_size("journal"), 3u) << "a copy would fill the disk";
    fs::create_symlink("/dev/zero", "endless");
    // Reading this device would never come to an end, so it is refused even where links may be
    // followed.
    EXPECT_FALSE(Plat_OpenLinked("endless"));
    link("readable", "home/profile");  // `File_ReadLinked` reads through links, too
    EXPECT_EQ(File_ReadLinked("readable", 10)->size(), 4u);
}
