/*
 * Checks where game files come from: loose files in the game folder's `assets`, or the disc image
 * in use. The tests build small folder trees, let the game folder be located in them, and then
 * read files or run the start-up check on its stderr text. The folder and the disc in use are
 * state shared by the whole program, so a test has to set both before it trusts an answer.
 */
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "tests/support/places.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {
void put(const std::string& path, std::string_view text) {
    fs::create_directories(fs::path(path).parent_path());
    std::ofstream(path, std::ios::binary) << text;
}
// Gives "none" for a file that cannot be read, so that a failed read shows up as a plain text
// difference.
std::string textOf(std::string_view name) {
    const auto data = Assets_ReadSmall(name);
    return data ? std::string(data->begin(), data->end()) : "none";
}
}  // namespace

TEST(Assets, LooseFilesWinWhateverTheirCase) {
    const ScratchFolder folder;
    put(folder / "Assets/system.cnf", "loose");
    put(folder / "Assets/xa/Music/s00.xa", "");
    ASSERT_TRUE(Assets_LocateGameFolder(folder.path().string() + "/"));
    EXPECT_EQ(Assets_GetDir(), folder / "Assets");
    // With the disc in use both sources can supply SYSTEM.CNF, so the next line shows which one
    // wins.
    Disc_ValidateImage(TestDisc_Image(), true);
    EXPECT_EQ(textOf("SYSTEM.CNF"), "loose");
    EXPECT_EQ(Assets_ResolveFile("\\XA/MUSIC\\S00.XA"), folder / "Assets/xa/Music/s00.xa");
    EXPECT_GT(textOf("XA/MUSIC/S00.XA").size(), 2048u) << "an empty file cannot be read, so the disc has it";
    EXPECT_FALSE(Assets_Open("SYSTEM.CNF") == nullptr);
    EXPECT_TRUE(Assets_JoinPath(std::string(1024, 'a')).empty());
    EXPECT_FALSE(Assets_Exists("NONE"));
}

TEST(Assets, GameFolderIsAtMostTwoLevelsUp) {
    const ScratchFolder folder;
    put(folder / "assets/bigfile.big", "x");
    fs::create_directories(folder / "a/b/c");
    ASSERT_TRUE(Assets_LocateGameFolder(folder / "a/b"));
    EXPECT_EQ(Assets_GetGameDir(), folder.path().string());
    // From a/b the folder with the assets is two levels up and is found. From a/b/c it is three
    // up, so the start folder itself becomes the game folder and gets an `assets` folder of its
    // own.
    ASSERT_TRUE(Assets_LocateGameFolder(folder / "a/b/c"));
    EXPECT_EQ(Assets_GetGameDir(), folder / "a/b/c");
    EXPECT_TRUE(fs::is_directory(folder / "a/b/c/assets"));
    // Either name directly in the start folder stops the search upwards. A directory serves for
    // both, so for disc-path.txt its presence is enough. Each is removed again so that the next
    // round tests one name alone.
    for (const char* const own : {"disc-path.txt", "assets"}) {
        fs::create_directory(folder.path() / "a/b" / own);
        ASSERT_TRUE(Assets_LocateGameFolder(folder / "a/b"));
        EXPECT_EQ(Assets_GetGameDir(), folder / "a/b") << "saves are here, and what lies further up may come from others";
        fs::remove(folder.path() / "a/b" / own);
    }
}

TEST(Assets, SaysWhatTheGameNeeds) {
    const ScratchFolder folder;
    Assets_LocateGameFolder(folder.path().string());
    const auto check = [] {
        testing::internal::CaptureStderr();
        const bool canStart = Assets_CheckMedia();
        return (canStart ? "starts " : "stops ") + testing::internal::GetCapturedStderr();
    };
    // A disc still in use from an earlier test would supply the missing files. A search that finds
    // no image leaves none in use.
    Disc_FindInFolder("");
    EXPECT_NE(check().find("stops [VEK Native] missing asset: " + folder / "assets/BIGFILE.BIG" + "\n[VEK Native] missing asset: "), std::string::npos);

    const DiscReader disc(TestDisc_Image());
    // These three files are enough to start; the movie and the streams are only warned about.
    for (const std::string name : {"BIGFILE.BIG", "SOUNDS/KART.HWL", "XA/ENG.XNF"}) {
        const FileData data = disc.file(name).value();
        put(folder / ("assets/" + name).c_str(), std::string(data.begin(), data.end()));
    }
    EXPECT_EQ(check(), "starts [VEK Native] Warning: missing optional media (TEST.STR, XA streams). Unavailable audio/video will be skipped.\n");
    EXPECT_FALSE(Assets_HasExtractedMedia());

    Disc_ValidateImage(TestDisc_Image(), true);
    EXPECT_EQ(check(), "starts ") << "the image has the rest";

    const FileData list = disc.file("XA/ENG.XNF").value();
    std::string damaged(list.begin(), list.end());
    // One changed byte makes the manifest invalid. The loose copy wins over the good one on the
    // disc, so the check must stop rather than fall back, and must name the file that is in the
    // way.
    damaged[4] = 1;
    put(folder / "assets/XA/ENG.XNF", damaged);
    const std::string text = check();
    EXPECT_EQ(text.find("stops [VEK Native] invalid XA manifest: XA/ENG.XNF\n[VEK Native] Missing or invalid assets.\n"), 0u);
    EXPECT_TRUE(text.ends_with("Please replace or move away " + folder / "assets/XA/ENG.XNF" + "\n")) << "the disc image is sound";
    // Written from the untouched list, so the byte changed above is right again; now the table is
    // 4 bytes short, which gives a different message.
    put(folder / "assets/XA/ENG.XNF", std::string(reinterpret_cast<const char*>(list.data()), list.size() - 4));
    EXPECT_NE(check().find("invalid XA entry table"), std::string::npos);
}
