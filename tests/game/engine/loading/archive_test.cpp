// Most of these tests read the archive of the test disc.
#include "ap/content/ap_crystal.h"
#include "core/ids/archive.h"
#include "core/ids/model.h"
#include "core/ids/text.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/loading/bigfile.h"
#include "game/engine/loading/game_cd.h"
#include "game/engine/text/lang.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "tests/support/fresh_game.h"
#include "tests/support/places.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// The archive is taken out of the disc image once, by the tests' own reader, and serves all tests
// as the expected content.
const FileData& archiveFile() {
    static const FileData data = DiscReader(TestDisc_Image()).file("BIGFILE.BIG").value();
    return data;
}

class Archive_ : public testing::Test {
protected:
    // Each test gets an empty folder as the game folder, so that no files from elsewhere can take
    // part.
    void SetUp() override { Assets_LocateGameFolder(m_folder.path().string()); }
    void openDisc(std::string_view variant = "good") {
        ASSERT_EQ(Disc_ValidateImage(TestDisc_Image(variant), true), DiscCheck::Valid);
        start();
    }
    void openLoose() {
        // Lets go of any disc first, so that the files must come from the folder. The archive's
        // name is written in another case than the one asked for in start(), and it must be found
        // all the same.
        Disc_FindInFolder("");
        std::ofstream(m_folder / "assets/Bigfile.big", std::ios::binary)
            .write(reinterpret_cast<const char*>(archiveFile().data()), std::streamsize(archiveFile().size()));
        // The folder is searched again because the archive was not there when SetUp() looked.
        Assets_LocateGameFolder(m_folder.path().string());
        start();
    }
    static void start() {
        Cd_Init();
        ASSERT_TRUE(GameCd_LoadBigfileDirectory("\\BIGFILE.BIG;1"));
        ASSERT_EQ(Globals().bigfile->entryCount, u32(Archive::Count));
    }
    static void load() {
        // The limit turns a queue that never finishes into a failed test instead of an endless
        // one.
        for (int pass = 0; pass < 100 && !LoadQueue_IsIdle(); ++pass) LoadQueue_Advance();
        ASSERT_TRUE(LoadQueue_IsIdle());
    }

    FreshGame m_game;
    ScratchFolder m_folder;
};
using ArchiveFiles = Archive_;

// Reads every file of the archive in two ways, into memory of its own and through the level
// loader, and compares both with the expected bytes. The bookmark gives back what each load took,
// so the free memory must be the same at the end.
void compareAll() {
    const ArchiveReader expected(archiveFile());
    const i32 free = MemPack_FreeBytes();
    for (int i = 0; i < Archive::Count; ++i) {
        const std::span<const u8> file = expected.entry(i);
        const auto read = Bigfile_ReadEntryAlloc(i);
        ASSERT_TRUE(read && std::equal(read->begin(), read->end(), file.begin(), file.end())) << i;
        const i32 mark = MemPack_PushBookmark();
        u32 size;
        const u8* loaded = static_cast<const u8*>(LevelFile_ReadSubfile(nullptr, i, nullptr, &size));
        ASSERT_TRUE(std::equal(loaded, loaded + size, file.begin(), file.end())) << i;
        MemPack_RestoreBookmark(mark);
    }
    EXPECT_EQ(MemPack_FreeBytes(), free);
}
}  // namespace

TEST_F(ArchiveFiles, ComeWholeFromTheDisc) {
    openDisc();
    compareAll();
}

TEST_F(ArchiveFiles, ComeWholeFromTheLooseArchive) {
    openLoose();
    compareAll();
}

TEST_F(ArchiveFiles, PointersLeadIntoThePayload) {
    openDisc();
    const i32 number = Archive::PackOnePlayer0;
    const auto plain = Bigfile_ReadEntryAlloc(number).value();
    const PayloadReader expected{std::span<const u8>(plain)};
    void* const buffer = Arena_Alloc(0x4D000);
    u32 size;
    // Rounded down to whole sectors of 2048 bytes, the buffer is too small for any file that ends
    // within a sector: 5000 bytes would leave room for 4096. The read must refuse it rather than
    // write past the end.
    EXPECT_EQ(Bigfile_ReadEntry(number, true, buffer, u32(plain.size()) & ~2047u, &size), nullptr);
    const u8* payload = static_cast<const u8*>(Bigfile_ReadEntry(number, true, buffer, 0x4D000, &size));
    // The payload begins behind the leading word of the file, which is not part of it.
    ASSERT_EQ(payload, static_cast<const u8*>(buffer) + 4);
    const auto model = reinterpret_cast<const ConsolePtr<ModelRecord>*>(payload)[1];
    // The file holds the distance from the start of the payload; after loading, the same word must
    // lead to that place in memory.
    EXPECT_EQ(reinterpret_cast<const u8*>(model.get()) - payload, i64(expected.get<u32>(4)));
    EXPECT_EQ(Bigfile_ReadEntry(-1, false, buffer, 0x4D000, &size), nullptr);
    EXPECT_EQ(Bigfile_ReadEntry(Archive::Count, false, buffer, 0x4D000, &size), nullptr);
    PsxSpace_Free(buffer);
}

TEST(Relocations, RefuseWhatLeadsOutside) {
    const auto find = [](std::vector<u32> words) { return Relocations_Find({reinterpret_cast<const u8*>(words.data()), words.size() * 4}).has_value(); };
    // The words are the payload's size in bytes, the payload, the map's size in bytes and the map.
    // Here the map names the payload word at 4, whose value 8 leads exactly to the end of the
    // payload and is still allowed, while 9 is not.
    EXPECT_TRUE(find({8, 0, 8, 4, 4}));
    EXPECT_TRUE(find({0, 0}));
    EXPECT_FALSE(find({8, 0, 9, 4, 4})) << "a pointer behind the payload";
    EXPECT_FALSE(find({8, 0, 0, 4, 8})) << "a pointer word behind the payload";
    EXPECT_FALSE(find({8, 0, 0, 8, 4})) << "a map longer than the file";
    // Adding the 4 bytes of the size word to this size would wrap round to 0 in 32 bits.
    EXPECT_FALSE(find({0xFFFFFFFC, 0, 0, 0}));
    // The file ends where the size of the map should be.
    EXPECT_FALSE(find({8, 0, 0}));
}

TEST_F(ArchiveFiles, QueueLoadsLevelsInPairsAndTriples) {
    openDisc();
    for (const i32 level : {Level::DustbowlGorge, Level::BlastYard, Level::PrismHollow, Level::MainMenu}) {
        const i32 mark = MemPack_PushBookmark();
        // Cleared so that the header of the level before cannot pass for this one.
        Globals().levelHeader = nullptr;
        ASSERT_TRUE(LoadQueue_AddLevel(nullptr, level, Archive::RaceFiles::OnePlayer, "test"));
        EXPECT_EQ(Globals().loaderBusy, 1);
        load();
        EXPECT_EQ(Globals().loaderBusy, 0);
        const LevelHeader* header = Globals().levelHeader;
        ASSERT_TRUE(header && PsxSpace_Contains(header, sizeof *header)) << level;
        EXPECT_TRUE(PsxSpace_Contains(header->mesh.get(), sizeof(LevelMesh))) << level;
        MemPack_RestoreBookmark(mark);
    }
}

static int arrived;
static void countArrival(LoadRequest*) { ++arrived; }

TEST_F(ArchiveFiles, QueueTakesTheNextFileThreeFramesLater) {
    openDisc();
    arrived = 0;
    Ptr<void>& model = FixedBlock_As<Ptr<void>, fixed_blocks::Scratch>();
    // The queue holds eight requests, so the ninth is refused. All of them store their result in
    // the same pointer.
    for (int i = 0; i < 9; ++i) EXPECT_EQ(LoadQueue_Add(nullptr, LoadKind::Memory, Archive::SingleModel0 + i, &model, callback<countArrival>), i < 8);
    // The first file arrives with the fourth call and the second with the seventh, three calls
    // later.
    for (const int expected : {0, 0, 0, 1, 1, 1, 2}) {
        LoadQueue_Advance();
        EXPECT_EQ(arrived, expected);
    }
    load();
    EXPECT_EQ(arrived, 8);
    EXPECT_NE(model.as<ModelRecord>()->name[0], 0);
}

TEST_F(ArchiveFiles, HubsNextDoorLoadOnce) {
    openDisc();
    // No level is in either place yet, otherwise the request could be taken as already done.
    Game().levelMemoryLevels[0] = Game().levelMemoryLevels[1] = -1;
    void* const memory = AllocMem(0x68800);
    // The second memory pack is prepared by hand, then the first one is selected again, because
    // loading must switch packs by itself and switch back afterwards.
    MemPack_Select(2);
    MemPack_Init(memory, 0x68800);
    MemPack_Select(0);
    LoadQueue_AddHubBackground(nullptr, Level::DriftwoodShore, 2);
    LoadQueue_AddHubBackground(nullptr, Level::DriftwoodShore, 2);
    // The second request for the same level adds nothing to the three files of the first.
    EXPECT_EQ(LoadQueue_State().count, 3);
    load();
    EXPECT_EQ(Globals().mempackNumber, 0);
    EXPECT_EQ(Game().levelMemoryLevels[1], Level::DriftwoodShore);
    const u8* const level = Globals().levelHeader.as<u8>();
    // The level has to lie in the memory of pack 2, not in that of the pack selected now.
    EXPECT_TRUE(level > memory && level < static_cast<u8*>(memory) + 0x68800);
}

TEST_F(ArchiveFiles, AnEmptyFileOnlyLacksItsContent) {
    openDisc();
    // An entry of zeros has no size. The queue must step over such files and still report the
    // extra file as ready.
    for (const int file : {Archive::MenuExtra, Archive::BootPicture0}) const_cast<ArchiveEntry&>(Globals().bigfile->entries()[file]) = {};
    LoadQueue_LoadVramFile(nullptr, Archive::BootPicture0);
    LoadQueue_AddLevelData();
    load();
    EXPECT_TRUE(Globals().extraFileReady);
}

TEST_F(ArchiveFiles, DamageEndsWithAMessage) {
    const auto loadTrack = [&](const char* variant) {
        openDisc(variant);
        LoadQueue_AddLevel(nullptr, Level::DustbowlGorge, Archive::RaceFiles::OnePlayer, "test");
        load();
        // Reached only if the damage goes unnoticed; code 0 then differs from the expected 1. The
        // whole function runs in a process of its own, so ending it does not end the tests.
        std::exit(0);
    };
    const auto ended = testing::ExitedWithCode(1);
    EXPECT_EXIT(loadTrack("archive"), ended,
                "File 1 of the game archive BIGFILE.BIG is damaged. Please replace or move away " + TestDisc_Image("archive").string());
    EXPECT_EXIT(loadTrack("cut"), ended, "Cannot read BIGFILE.BIG");

    const std::string loose = m_folder / "assets/BIGFILE.BIG";
    std::filesystem::create_directories(m_folder / "assets");
    // A megabyte of zeros stands in the folder beside a valid disc image. The loose archive takes
    // precedence, so the message must name it and not the image.
    std::ofstream(loose) << std::string(1 << 20, '\0');
    Assets_LocateGameFolder(m_folder.path().string());
    const auto loadLoose = [] {
        Disc_ValidateImage(TestDisc_Image(), true);
        Cd_Init();
        GameCd_LoadBigfileDirectory("\\BIGFILE.BIG;1");
        LoadQueue_AddLevel(nullptr, Level::DustbowlGorge, Archive::RaceFiles::OnePlayer, "test");
        load();
    };
    EXPECT_EXIT(loadLoose(), ended, "is damaged. Please replace or move away " + loose) << "the disc image is sound";
}

TEST_F(ArchiveFiles, DriveReadsWholeSectorsOfEightFiles) {
    // The file has 4097 bytes: a sector of a, a sector of b and a single c in the third.
    std::ofstream(m_folder / "assets/A.BIN") << std::string(2048, 'a') << std::string(2048, 'b') << 'c';
    Cd_Init();
    CdFileRecord file;
    for (int i = 0; i < 8; ++i) ASSERT_TRUE(GameCd_SearchFile(&file, "\\a.bin;1"));
    // The upper byte of the position is the number of the opened file, and each search takes a new
    // one even for the same name. The eighth therefore has 7, and there is no room for a ninth.
    EXPECT_EQ(file.position, 7u << 24);
    EXPECT_EQ(file.size, 4097u);
    CdFileRecord ninth;
    EXPECT_FALSE(GameCd_SearchFile(&ninth, "A.BIN"));
    u8* const out = &FixedBlock_As<u8, fixed_blocks::PointerMap>();
    std::memset(out, 0xEE, 6144);
    EXPECT_TRUE(Cd_ReadFileAsync(file, out, 1, 2));
    EXPECT_TRUE(Cd_ReadSync());
    // Reading starts at sector 1. Behind the c the rest of the sector is filled with zeros, and
    // the byte after the two sectors keeps its 0xEE.
    EXPECT_EQ((std::vector{out[0], out[2048], out[2049], out[4095], out[4096]}), (std::vector<u8>{'b', 'c', 0, 0, 0xEE}));
    // Sector 2 is the last one, so two sectors from there would go past the end of the file.
    EXPECT_FALSE(Cd_ReadFileAsync(file, out, 2, 2));
    // Starting again frees the eight places, so that the next refusal is due to the long name and
    // not to a full table.
    Cd_Init();
    EXPECT_FALSE(GameCd_SearchFile(&file, (std::string(256, 'x') + ";1").c_str()));
}

TEST_F(ArchiveFiles, LanguageGivesTheGamesTexts) {
    openDisc();
    LoadQueue_ReadTexts();
    ASSERT_EQ(Game().languageCount, 1024);
    EXPECT_STREQ(Globals().strings[1023].get(), "TEXT 1023");
}

TEST_F(ArchiveFiles, AShortLanguageFileHasAllTextsBefore) {
    openDisc();
    constexpr i32 Count = Text::FinalLap;
    const auto file = Bigfile_ReadEntryAlloc(Archive::Language0 + 1).value();
    u8* const data = static_cast<u8*>(AllocMem(i32(file.size())));
    std::ranges::copy(file, data);
    // The first word of a language file is its number of texts. Lowering it makes the file end
    // before FinalLap although the bytes behind are still there.
    std::memcpy(data, &Count, sizeof Count);
    ASSERT_TRUE(Lang_CountEnglish(data, u32(file.size())) && Lang_LoadStringTable(data, u32(file.size())));
    EXPECT_STREQ(Globals().strings[Text::PauseResume].get(), "RESUME");
    EXPECT_STRNE(Globals().strings[Count - 1].get(), "");
    // A text that the file lacks must be an empty string, not a null pointer, so that it can be
    // used like any other.
    EXPECT_STREQ(Globals().strings[TextCountMin - 1].get(), "");
}

TEST_F(ArchiveFiles, CrystalOfTheGameServesTheMultiworld) {
    openDisc();
    Globals().loadStep = 0;
    ApCrystal_HarvestRetailModel(&Game());
    EXPECT_FALSE(Game().modelTable[Model::HarvestedCrystal]) << "not while a level loads";
    Globals().loadStep = -1;
    ApCrystal_HarvestRetailModel(&Game());
    ASSERT_TRUE(Game().modelTable[Model::HarvestedCrystal]);
    // The model keeps the id it has in the game, so its id differs from its place in the table.
    EXPECT_EQ(Game().modelTable[Model::HarvestedCrystal]->id, Model::Crystal);
}
