/*
 * Installs models into a level whose table has lost them, and checks what arrives. SetUp pins the
 * size and the SHA-256 digest of four archive entries as the disc in use holds them, then loads
 * the level. One test compares the installed models with the level's own, and the other spoils a
 * pin and expects a refusal.
 */
#include "ap/content/borrowed_models.h"
#include "ap/content/model_reader.h"
#include "core/digest.h"
#include "core/ids/model.h"
#include "game/engine/loading/bigfile.h"
#include "tests/support/running_game.h"

using namespace ids;

namespace {
class BorrowedModels : public RunningGame {
protected:
    // Sized once and never resized, because the pins point into these strings.
    std::vector<std::string> digests = std::vector<std::string>(4);
    std::vector<DiscFilePin> pins;
    const std::span<const DiscFilePin> before = g_discFilePins;

    void SetUp() override {
        RunningGame::SetUp();
        constexpr i32 Entries[] = {25, 24, 1, 0};
        for (std::size_t i = 0; i < digests.size(); ++i) {
            const auto file = Bigfile_ReadEntryAlloc(Entries[i]);
            digests[i] = Sha256_Hex(*file);
            pins.push_back({Entries[i], u32(file->size()), digests[i].c_str()});
        }
        // `g_discFilePins` is a span over `pins`, so a test can spoil a pin later and the install
        // sees it. TearDown puts the old span back before `pins` is destroyed.
        g_discFilePins = pins;
        go(Level::DustbowlGorge);
    }
    void TearDown() override {
        g_discFilePins = before;
        RunningGame::TearDown();
    }
};
}  // namespace

TEST_F(BorrowedModels, ComeWholeOutOfAnotherLevel) {
    constexpr i32 Ids[] = {Model::LetterV, Model::LetterE, Model::LetterK, Model::WeaponCrate};
    ModelRecord* own[4];
    // The empty slot forces the install to supply a record, while `own` still leads to the level's
    // record for the comparison.
    for (int i = 0; i < 4; ++i) own[i] = std::exchange(Game().modelTable[Ids[i]], nullptr).get();
    ASSERT_TRUE(BorrowedModels_Install(Game(), Ids));
    for (int i = 0; i < 4; ++i) {
        const ModelRecord* const borrowed = Game().modelTable[Ids[i]];
        ASSERT_TRUE(borrowed);
        EXPECT_NE(borrowed, own[i]);
        EXPECT_EQ(borrowed->id, Ids[i]);
        i16 origin[3], ownOrigin[3];
        i32 span, ownSpan;
        ASSERT_TRUE(Model_LargestSpan(*borrowed, origin, span) && Model_LargestSpan(*own[i], ownOrigin, ownSpan));
        EXPECT_TRUE(std::equal(origin, origin + 3, ownOrigin)) << Ids[i];
        EXPECT_EQ(span, ownSpan) << Ids[i];
    }
}

TEST_F(BorrowedModels, AnotherFileIsRefused) {
    constexpr i32 Letters[] = {Model::LetterV};
    Game().modelTable[Model::LetterV] = nullptr;
    // The pinned size still fits, so the digest alone has to cause the refusal.
    pins[0].sha256 = digests[1].c_str();
    EXPECT_FALSE(BorrowedModels_Install(Game(), Letters));
    EXPECT_FALSE(Game().modelTable[Model::LetterV]);
    pins[0].sha256 = "";
    ++pins[0].size;
    EXPECT_FALSE(BorrowedModels_Install(Game(), Letters));
}
