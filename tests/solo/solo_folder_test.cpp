// Tests the files that describe installed tracks to the solo runtime.
#include "psx/disc/assets.h"
#include "solo/solo_folder.h"
#include "tests/support/work_folder.h"
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using nlohmann::json;
namespace fs = std::filesystem;

// The path setting outlives a test, so the destructor puts it back to ".". Its body runs before
// `folder` is destroyed, so by then the setting no longer names the work folder.
class DescriptorFiles : public testing::Test {
protected:
    WorkFolder folder;
    std::string message;

    DescriptorFiles() { Paths_SetFolderTrimmed(folder.path().string()); }
    ~DescriptorFiles() { Paths_SetFolderTrimmed("."); }
    bool write(const std::string& name, const std::string& text) { return SoloFolder_WriteDescriptor("tracks", name, text, &message); }
};

TEST_F(DescriptorFiles, HaveNamesThatAreFileNames) {
    EXPECT_EQ(SoloFolder_DescriptorFileName("crystal-bay-2", "1.0+x_Y"), "crystal-bay-2__1.0+x_Y.json");
    // The faults are a capital, a double or leading hyphen, a leading dot, a slash and an empty
    // part. The result is an empty name, not a repaired one.
    for (const auto& [id, revision] : {std::pair("Bay", "1"), {"a--b", "1"}, {"-a", "1"}, {"a", ".1"}, {"a", "../x"}, {"", "1"}, {"a", ""}})
        EXPECT_EQ(SoloFolder_DescriptorFileName(id, revision), "") << id << ' ' << revision;
    const std::string lev(64, 'a'), vrm(64, 'b');
    // The vrm entry comes first here, yet the expected name starts with the 16 digits of lev, so
    // the order of the list must not matter.
    const json files = {{{"role", "vrm"}, {"sha256", vrm}}, {{"role", "lev"}, {"sha256", lev}}};
    EXPECT_EQ(SoloFolder_BesideFileName("a", "1", SoloFolder_BuildText(files)), "a__1@" + lev.substr(0, 16) + vrm.substr(0, 16) + ".json");
    EXPECT_EQ(SoloFolder_BuildText({files[0], files[0]}), "");
}

TEST_F(DescriptorFiles, AreReplacedWholeOrLeftAlone) {
    EXPECT_TRUE(write("a__1.json", "{}"));
    // An ordinary user can't open a read-only file for writing, but can replace it by a rename,
    // which needs rights on the folder alone.
    fs::permissions("solo/tracks/a__1.json", fs::perms::owner_read);
    EXPECT_TRUE(write("a__1.json", R"({"laps":3})"));
    EXPECT_EQ(SoloFolder_ReadDescriptor("tracks", "a__1.json")["laps"], 3);
    EXPECT_TRUE(write("b__1.json", std::string(65536, ' ')));
    EXPECT_FALSE(write("c__1.json", std::string(65537, ' ')));
    EXPECT_EQ(message, "its descriptor is empty or too large");
    fs::create_directory("solo/tracks/d__1.json");
    EXPECT_FALSE(write("d__1.json", "{}"));
    EXPECT_EQ(message, "its file in solo/tracks is not a plain file; delete it");
    // The three are a__1.json, b__1.json and the folder d__1.json; the refused c__1.json leaves no
    // entry.
    EXPECT_EQ(std::distance(fs::directory_iterator("solo/tracks"), {}), 3) << "nothing temporary is left";
}

TEST_F(DescriptorFiles, NeverLieBehindALink) {
    // The target already has a tracks folder, so a write that followed the link would show up
    // there.
    fs::create_directories("elsewhere/tracks");
    fs::create_directory_symlink("elsewhere", "solo");
    EXPECT_FALSE(write("a__1.json", "{}"));
    EXPECT_TRUE(fs::is_empty("elsewhere/tracks"));
}

TEST_F(DescriptorFiles, CarryTheChosenLapsToTheSameFiles) {
    const json kept = {{"files", {1}}, {"laps", 5}}, fresh = {{"files", {1}}, {"title", "New"}};
    EXPECT_EQ(SoloFolder_CarryLaps(kept, fresh), json({{"files", {1}}, {"title", "New"}, {"laps", 5}}));
    EXPECT_TRUE(SoloFolder_CarryLaps(kept, {{"files", {2}}}).is_null());
    // Laps of 8 aren't carried over, although the files match.
    EXPECT_TRUE(SoloFolder_CarryLaps({{"files", {1}}, {"laps", 8}}, fresh).is_null());
}
