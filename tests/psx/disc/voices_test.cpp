/*
 * Checks that voices of other languages are imported from a second disc, and that XA tracks are
 * then found and read from the right place. An import looks for a disc of the language's region in
 * `assets` and writes the voices below `assets/XA`. Lookups then follow the global voice language,
 * with the main disc as the source for language 0. Folder, disc and language are shared state, so
 * the order of the steps within a test matters.
 */
#include "core/files.h"
#include "core/ids/sound.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "psx/disc/voices.h"
#include "psx/disc/xa_track.h"
#include "psx/spu/xa_stream.h"
#include "tests/support/places.h"
#include "tests/support/test_disc.h"
#include "tests/support/work_folder.h"

#include <cstring>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

static constexpr i32 UkEnglish = 1, French = 2, Japanese = 7;

static void writeSharedSectors(const std::string& path) {  // each file S00.XA claims all sectors of the disc
    std::vector<u8> disc = File_ReadWhole(TestDisc_Image("pal"), 64 << 20).value();
    const std::string_view text(reinterpret_cast<const char*>(disc.data()), disc.size());
    // Sector 0 reads the same in both byte orders, so only the size depends on the order.
    const u32 extent[] = {0, 0, u32(disc.size() / disc_sector::RawBytes * disc_sector::DataBytes)};  // a file's first sector in both byte orders, then its size
    // In a directory record the name is at byte 33 and the extent at byte 2, hence 31 back from
    // the name. Moving `name` on by one keeps the search from finding the same entry again.
    for (std::size_t name = 0; (name = text.find("S00.XA;1", name)) != text.npos; ++name) std::memcpy(disc.data() + name - 31, extent, sizeof extent);
    File_WriteWhole(path, disc);
}

TEST(Voices, ComeFromTheDiscOfTheirRegion) {
    const ScratchFolder folder;
    fs::create_directories(folder / "assets");
    ASSERT_TRUE(Assets_LocateGameFolder(folder.path().string()));
    ASSERT_EQ(Disc_ValidateImage(TestDisc_Image(), true), DiscCheck::Valid);
    EXPECT_EQ(Voices_PrepareLanguage(UkEnglish), VoiceImport::NoDisc);
    writeSharedSectors(folder / "assets/europe.bin");
    EXPECT_EQ(Voices_PrepareLanguage(UkEnglish), VoiceImport::Failed) << "files that share sectors would fill the disk";
    // Replaces the altered disc under the same name, so the failure before must not prevent a
    // later import.
    fs::copy_file(TestDisc_Image("pal"), folder / "assets/europe.bin", fs::copy_options::overwrite_existing);
    EXPECT_TRUE(Voices_HasRegionalDisc(French));
    EXPECT_FALSE(Voices_HasRegionalDisc(Japanese));

    ASSERT_EQ(Voices_PrepareLanguage(UkEnglish), VoiceImport::Done);
    EXPECT_TRUE(Assets_HasLanguageXnf(UkEnglish));
    // Imported streams keep whole raw sectors, so nothing may be left over in the division.
    EXPECT_EQ(fs::file_size(folder / "assets/XA/VOICES/ENG/GAME/S00.XA") % disc_sector::RawBytes, 0u);
    EXPECT_EQ(Voices_PrepareLanguage(French), VoiceImport::Failed) << "this disc has no French voices";
    EXPECT_EQ(Voices_LanguageStatus(French), VoiceImport::Failed);
    EXPECT_EQ(Voices_PrepareLanguage(Japanese), VoiceImport::NoDisc);

    g_voiceLanguage = UkEnglish;
    XaTrackFile track;
    ASSERT_TRUE(Xa_LookupTrack(ids::XaCategory::Voice, 5, track));
    EXPECT_EQ(Xa_FormatPath(ids::XaCategory::Voice, track), "XA/VOICES/ENG/GAME/S00.XA");
    XaSectors imported{}, own{};
    EXPECT_TRUE(Xa_ReadTrack(ids::XaCategory::Voice, 5, imported));
    ASSERT_TRUE(Xa_LookupTrack(ids::XaCategory::Music, 5, track));
    EXPECT_EQ(Xa_FormatPath(ids::XaCategory::Music, track), "XA/MUSIC/S00.XA") << "music has no language";
    // Back to the disc's own voice. The same track must give the same sectors from both sources,
    // which shows that the import did not change the sound.
    g_voiceLanguage = 0;
    EXPECT_TRUE(Xa_ReadTrack(ids::XaCategory::Voice, 5, own));
    EXPECT_EQ(own.count, imported.count);
    EXPECT_EQ(imported.data, own.data);
    fs::remove_all(folder / "assets/XA");
    Voices_PrepareLanguage(French);
    EXPECT_TRUE(Xa_ReadTrack(ids::XaCategory::Voice, 250, own)) << "without the imported files the disc's own voice speaks";
}

TEST(Voices, TheirLengthCountsTheSectorsOfAllThatShareTheirFile) {
    constexpr u32 Length = 100, Channels = 2;
    const WorkFolder folder;
    Assets_LocateGameFolder(".");
    std::string file;
    // 300 sectors with channels 0 and 1 in turn, so channel 1 has 150 of them.
    for (u32 i = 0; i < 3 * Length; ++i) {
        std::string sector(disc_sector::StreamBytes, 0);
        sector[xa_sector::File] = xa_sector::FileNumber;
        sector[xa_sector::Channel] = char(i % Channels);
        sector[xa_sector::Submode] = char(xa_sector::Audio);
        file += sector;
    }
    fs::create_directories("assets/XA");
    WorkFolder::write("assets/XA/S00.XA", file);
    XaFileSource source;
    XaSectors track{};
    ASSERT_TRUE(XaFile_Open("XA/S00.XA", source));
    ASSERT_TRUE(Xa_CollectChannel(source, 1, Length, track));
    // The length of 100 covers the sectors of both channels, so 100 / 2 = 50 belong to this one,
    // although the file has more.
    EXPECT_EQ(track.count, Length / Channels);
}

TEST(Voices, ARaceAsksTheDriveOnceWhereTheyAre) {
    const ScratchFolder folder;
    fs::create_directories(folder / "assets");
    ASSERT_TRUE(Assets_LocateGameFolder(folder.path().string()));
    // A copy, because the test empties the image later and other tests need the original.
    fs::copy_file(TestDisc_Image(), folder / "disc.bin");
    ASSERT_EQ(Disc_ValidateImage(folder / "disc.bin", true), DiscCheck::Valid);
    // The first round finds the places while the image is whole. In the second the image has no
    // bytes left, so the answers can only come from what was kept in memory.
    for (const bool isGone : {false, true}) {
        if (isGone) fs::resize_file(folder / "disc.bin", 0);
        XaTrackFile track;
        XaFileSource source;
        ASSERT_TRUE(Xa_LookupTrack(ids::XaCategory::Voice, 5, track)) << isGone;
        EXPECT_TRUE(XaFile_Open(Xa_FormatPath(ids::XaCategory::Voice, track), source)) << isGone;
    }
    Disc_ValidateImage(TestDisc_Image(), true);
}
