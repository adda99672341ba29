/*
 * Runs the platform layer's functions for listing, telling kinds, opening and moving on real
 * entries in a scratch folder, and checks above all the cases in which they must refuse.
 */
#include "platform/plat.h"
#include "tests/support/places.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

TEST(Platform, KindsAreToldWithoutFollowingLinks) {
    const ScratchFolder folder;
    std::ofstream(folder / "file") << "12345";
    fs::create_directory(folder / "folder");
    fs::create_symlink("file", folder / "link");
    mkfifo((folder / "pipe").c_str(), 0600);
    std::vector<PlatEntry> entries;
    ASSERT_TRUE(Plat_ListDir(folder.path(), entries));
    // A folder is listed in no fixed order, so the names are sorted before they are joined into
    // one text.
    std::sort(entries.begin(), entries.end(), [](const auto& a, const auto& b) { return a.name < b.name; });
    std::string shown;
    for (const PlatEntry& entry : entries) shown += entry.name + std::to_string(static_cast<int>(entry.kind)) + " ";
    EXPECT_EQ(shown, "file1 folder2 link3 pipe4 ");
    EXPECT_EQ(Plat_Stat(folder / "file").size, 5u);
    EXPECT_EQ(Plat_Stat(folder / "file/below").kind, PlatKind::Missing);
    EXPECT_FALSE(Plat_ListDir(folder / "file", entries));

    // Opening a pipe that nobody writes to would normally wait, so without a check of the kind the
    // test could hang here.
    for (const char* name : {"folder", "link", "pipe", "none"}) EXPECT_FALSE(Plat_OpenPlain(folder / name)) << name;
    std::FILE* file = Plat_OpenPlain(folder / "file");
    ASSERT_TRUE(file);
    std::fclose(file);
}

TEST(Platform, MoveNewNeverReplaces) {
    const ScratchFolder folder;
    for (const char* name : {"a", "b"}) std::ofstream(folder / name) << name;
    fs::create_directory(folder / "empty");
    fs::create_directory(folder / "other");
    EXPECT_FALSE(Plat_MoveNew(folder / "a", folder / "b"));
    EXPECT_EQ(errno, EEXIST);
    // A plain rename may put a folder in place of an empty one, so this case needs its own
    // refusal.
    EXPECT_FALSE(Plat_MoveNew(folder / "other", folder / "empty"));
    EXPECT_TRUE(Plat_MoveNew(folder / "a", folder / "c"));
    EXPECT_TRUE(Plat_MoveNew(folder / "other", folder / "moved"));
}
