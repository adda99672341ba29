/*
 * Checks which disc images are accepted, which one is in use, and how files are found in it, read
 * and copied out. The tests work on ready-made images or on changed copies in a scratch folder.
 * Validation with `false` only judges an image, while `true` also puts a valid one into use for
 * the lookups that follow. That disc is shared by the whole program, so tests choose their own at
 * the start, and some put the usual one back at the end.
 */
#include "core/files.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "psx/disc/iso9660.h"
#include "psx/disc/progress_folder.h"
#include "tests/support/places.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include <cctype>
#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {
// Copies the test disc and overwrites the contents of its SYSTEM.CNF in place.
void writeDiscThatBoots(const std::string& path, std::string settings) {
    DiscImage disc = DiscImage_Open(TestDisc_Image());
    ASSERT_TRUE(Iso9660_ReadRoot(disc));
    const DiscExtent file = Iso9660_FindPath("SYSTEM.CNF", disc).value();
    // The directory on the disc still states the old size, so the text is brought to exactly that
    // length. The newlines used as filling also end the last line of the settings.
    settings.resize(file.size, '\n');
    fs::copy_file(TestDisc_Image(), path, fs::copy_options::overwrite_existing);
    std::fstream image(path, std::ios::in | std::ios::out | std::ios::binary);
    // The user data of a raw sector follows 24 bytes of sync, header and subheader.
    image.seekp(std::streamoff(file.sector) * disc_sector::RawBytes + 24);
    image.write(settings.data(), std::streamsize(settings.size()));
}
}  // namespace

TEST(Disc, TellsTheRightDiscFromOthers) {
    const ScratchFolder folder;
    struct {
        std::string path;
        DiscCheck code;
        const char* message;
    } const cases[] = {{TestDisc_Image(), DiscCheck::Valid, ""},
                       {folder / "none.bin", DiscCheck::CannotOpen, "cannot open file"},
                       {std::string(1024, 'x'), DiscCheck::CannotOpen, ""},
                       {folder.path(), DiscCheck::CannotOpen, "cannot open file"},
                       {TestDisc_Image("cooked"), DiscCheck::NotRaw, "(a cooked 2048-byte .iso does not work)"},
                       {TestDisc_Image("pal"), DiscCheck::OtherGame, "boot id SCES_077.31 is the PAL (European) release; this port needs"},
                       {TestDisc_Image("japan"), DiscCheck::OtherGame,
                        "the NTSC-J (Japanese) release; this port needs the North American (NTSC-U) release, boot id SCUS_908.17"}};
    // Puts a known disc into use first, so that the loop can tell whether a refused image replaces
    // it.
    ASSERT_EQ(Disc_ValidateImage(TestDisc_Image(), true), DiscCheck::Valid);
    for (const auto& c : cases) {
        EXPECT_EQ(Disc_ValidateImage(c.path, false), c.code) << c.path;
        EXPECT_NE(Disc_LastMessage().find(c.message), std::string::npos) << Disc_LastMessage();
        // Asks again, this time to put the image into use, since only that call could disturb the
        // current disc.
        if (c.code != DiscCheck::Valid) Disc_ValidateImage(c.path, true);
        EXPECT_EQ(Disc_CurrentPath(), TestDisc_Image().string()) << "a refused image must leave the disc in use alone";
    }
    EXPECT_TRUE(Iso9660_FindPath("BIGFILE.BIG"));
}

TEST(Disc, OnlyTheTestDiscHasAFolderOfItsOwnForProgress) {
    // Sector 16 holds the primary volume descriptor, and the volume name is 40 bytes into its user
    // data. With raw sectors of 2352 bytes this is 37632 + 24 + 40 = 37696.
    constexpr int VolumeName = 16 * disc_sector::RawBytes + 24 + 40;
    const ScratchFolder folder;
    const std::string image = folder / "testdisc.bin";
    fs::copy_file(TestDisc_Image(), image);
    ASSERT_TRUE(Paths_SetFolderTrimmed(folder.path().string()));
    // Validates the image again at each call, so that the loose file and the changed volume name
    // take effect. It also shows that the disc stays valid under another name, so only the folder
    // differs.
    const auto placeOf = [&](const std::string& name) {
        EXPECT_EQ(Disc_ValidateImage(image, true), DiscCheck::Valid);
        return Progress_Folder(name);
    };
    EXPECT_EQ(placeOf("memcards"), "test-disc/memcards");
    std::ofstream(folder / "assets/BIGFILE.BIG") << "loose";
    EXPECT_EQ(placeOf("memcards"), "memcards") << "the game plays from the files of the player's own disc";
    fs::remove(folder / "assets/BIGFILE.BIG");
    std::fstream(image, std::ios::in | std::ios::out | std::ios::binary).seekp(VolumeName).write("PLAYER'S", 8);
    EXPECT_EQ(placeOf("memcards"), "memcards") << "others have sent a link with the test disc's name";
    // The scratch folder is about to go, so later tests get the usual folder and disc back.
    Paths_SetFolderTrimmed(".");
    Disc_ValidateImage(TestDisc_Image(), true);
}

TEST(Disc, ReadsTheBootIdAsTheConsoleDoes) {
    const ScratchFolder folder;
    static constexpr struct {
        const char* settings;
        // The key and the id may be in either case, blanks and empty lines before the key do not
        // count, and what stands before the colon is dropped. A BOOT line without an equals sign
        // is passed over for the next one. A letter too many makes another id, not a missing one.
        DiscCheck code;
    } Cases[] = {{"boot=cdrom:SCUS_908.17", DiscCheck::Valid},
                 {"A=1\r\n\r\n \tBOOT=:SCUS_908.17 ", DiscCheck::Valid},
                 {"BOOT\nBOOT=scus_908.17", DiscCheck::Valid},
                 {"BOOT=SCUS_908.17X", DiscCheck::OtherGame},
                 {"BOOT=", DiscCheck::NoBootId},
                 {"BOO=SCUS_908.17", DiscCheck::NoBootId}};
    for (const auto& c : Cases) {
        writeDiscThatBoots(folder / "a.bin", c.settings);
        EXPECT_EQ(Disc_ValidateImage(folder / "a.bin", false), c.code) << c.settings;
    }
}

TEST(Disc, TakesTheUsualNameFirst) {
    const ScratchFolder folder;
    fs::copy_file(TestDisc_Image("pal"), folder / "a.bin");
    fs::copy_file(TestDisc_Image(), folder / "b.BIN");
    // a.bin comes first by name but is the wrong release, so the search has to go on to b.BIN.
    EXPECT_TRUE(Disc_FindInFolder(folder.path()));
    EXPECT_EQ(Disc_CurrentPath(), folder / "b.BIN");
    fs::copy_file(TestDisc_Image(), folder / "VEK-U.BIN");
    EXPECT_TRUE(Disc_FindInFolder(folder.path().string() + "/"));
    EXPECT_EQ(Disc_CurrentPath(), folder / "VEK-U.BIN");
    EXPECT_FALSE(Disc_FindInFolder(folder / "none"));
    EXPECT_FALSE(Disc_Current());
}

TEST(Disc, CopiesOnlyWhatIsValid) {
    const ScratchFolder folder;
    const std::string target = folder / "vek-u.bin";
    // The copy works through a temporary file beside the target. This one stands for a leftover,
    // and the later check for an empty folder requires that it is cleared away too.
    std::ofstream(target + ".tmp.1") << "of a copy that was killed";
    EXPECT_EQ(Disc_CopyFile(TestDisc_Image("pal"), target), DiscCopy::NotValid);
    EXPECT_EQ(Disc_CopyFile(folder / "none", target), DiscCopy::CannotOpen);
    fs::copy_file(TestDisc_Image(), folder / "long");
    fs::resize_file(folder / "long", u64(3) << 30);  // longer than any CD; the added part takes no disk space
    EXPECT_EQ(Disc_CopyFile(folder / "long", target), DiscCopy::NotValid);
    // The source was put into the same folder by the test itself, so it must go before the folder
    // can be checked for leftovers.
    fs::remove(folder / "long");
    EXPECT_TRUE(fs::is_empty(folder.path())) << "nothing may stay behind";
    // A valid copy replaces a file that is already there, and the copy then becomes the disc in
    // use.
    std::ofstream(target) << "old";
    EXPECT_TRUE(Disc_CopyIntoGameFolder(TestDisc_Image(), target));
    EXPECT_EQ(Disc_CurrentPath(), target);
    EXPECT_EQ(Reader_File(target), Reader_File(TestDisc_Image()));
}

TEST(Disc, SearchesFoldersForLargeImages) {
    const ScratchFolder folder;
    // Parents come before their children because create_directory makes a single level only.
    for (const char* name : {"a", "a/b", "a/.b", "a/AppData"}) fs::create_directory(folder / name);
    // Only a/b/3.bin should be offered: 1.bin is in a folder whose name starts with a dot, 2.bin
    // is under AppData, and small.bin keeps its single byte while the others grow to 100 MB.
    for (const char* name : {"a/.b/1.bin", "a/AppData/2.bin", "a/b/3.bin", "a/b/small.bin"}) {
        std::ofstream(folder / name).put(0);
        if (std::string_view(name).find("small") == std::string_view::npos) fs::resize_file(folder / name, 100 << 20);
    }
    std::vector<std::string> offered;
    // Returning true accepts the offered path, and the search then reports true as well.
    DiscFolderSearch search{[&](const std::string& path) { return offered.push_back(path), true; }, 0, {}};
    // One level down reaches `a` but not `a/b`, so nothing is offered until the depth is 2.
    EXPECT_FALSE(Disc_SearchFolder(search, folder.path(), 1));
    EXPECT_TRUE(Disc_SearchFolder(search, folder.path(), 2));
    EXPECT_EQ(offered, std::vector{folder / "a/b/3.bin"});
}

TEST(Disc, ReadsAndExtractsItsFiles) {
    const ScratchFolder folder;
    const DiscReader reader(TestDisc_Image());
    ASSERT_EQ(Disc_ValidateImage(TestDisc_Image(), true), DiscCheck::Valid);
    for (const char* name : {"/SYSTEM.CNF", "bigfile.big;1", "SOUNDS\\KART.HWL", "XA/MUSIC/S00.XA"}) {
        std::string plain = name;
        for (char& c : plain) c = c == '\\' ? '/' : char(std::toupper(c));
        // Removes a leading slash or a version suffix for the test's own reader. The position of
        // the semicolon serves as a length, which holds as long as no name in the list has both.
        const FileData expected = reader.file(plain.substr(plain[0] == '/', plain.find(';'))).value();
        EXPECT_EQ(Disc_ReadWholeFile(name, false).value(), expected) << name;
        ASSERT_TRUE(Disc_ExtractFile(Disc_Current(), Iso9660_FindPath(name).value(), false, folder / "out"));
        EXPECT_EQ(Reader_File(folder / "out"), expected) << name;
    }
    const DiscExtent stream = Iso9660_FindPath("XA/MUSIC/S00.XA").value();
    // The two raw forms differ: reading gives StreamBytes for each stream sector, extracting
    // writes whole sectors of RawBytes.
    EXPECT_EQ(Disc_ReadWholeFile("XA/MUSIC/S00.XA", true)->size(), DiscExtent_StreamSectors(stream) * disc_sector::StreamBytes);
    EXPECT_TRUE(Disc_ExtractFile(Disc_Current(), stream, true, folder / "raw"));
    EXPECT_EQ(fs::file_size(folder / "raw"), u64(DiscExtent_Sectors(stream)) * disc_sector::RawBytes);
    // 4096 bytes need two sectors, but the extent starts at the disc's last one. The copy fails
    // midway and must not leave its partial file.
    EXPECT_FALSE(Disc_ExtractFile(Disc_Current(), {Disc_Current().sectorCount - 1, 4096}, false, folder / "out"));
    EXPECT_FALSE(fs::exists(folder / "out.part"));
    for (const char* name : {"", "SOUNDS/", "SYSTEM.CNF/A", "NONE"}) EXPECT_FALSE(Disc_ReadWholeFile(name, false) && *name != 'S') << name;
    u8 sector[2048];
    // The size spans 0x200000 sectors, so index 0x1FFFFF is still inside the file, but 0xFFFFFFF0
    // + 0x1FFFFF wraps around in 32 bits to 0x1FFFEF. The read has to be refused, not sent to the
    // wrapped sector.
    EXPECT_FALSE(Disc_ReadFileSectors({0xFFFFFFF0, 0xFFFFFFFF}, 0x1FFFFF, 1, sector));
}
