/*
 * Loads the sound archive from the test disc and follows where the parts go. The tables take main
 * memory, the samples only sound memory, and the bank stack records which bank lies where. The
 * header has to be loaded before the banks.
 */
#include "core/ids/sound.h"
#include "game/engine/loading/cd.h"
#include "game/engine/sound/sound_bank.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/sound_state.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "tests/support/fresh_game.h"
#include "tests/support/places.h"
#include "tests/support/test_disc.h"
#include <gtest/gtest.h>

TEST(SoundLoad, BringsTheArchiveFromTheDisc) {
    const FreshGame game;
    const ScratchFolder folder;
    Assets_LocateGameFolder(folder.path().string());
    Disc_ValidateImage(TestDisc_Image(), true);
    Cd_Init();
    const i32 free = MemPack_FreeBytes();
    // A file that is not on the disc gives 0 and must not cost memory.
    EXPECT_EQ(Sound_LoadArchiveHeader("\\none;1"), 0);
    EXPECT_EQ(MemPack_FreeBytes(), free);

    Globals().soundArchiveMagic = ids::SoundArchiveMagic;
    Globals().soundEnabled = 1;
    SoundBank_ResetStack();
    // What follows reads the tables, so the test ends here if they are not loaded.
    ASSERT_EQ(Sound_LoadArchiveHeader("\\sounds\\kart.hwl;1"), 1);
    const SoundEngineState& sound = Sound_State();
    const i32 afterTables = MemPack_FreeBytes();
    Sound_LoadBanksAtBoot();
    EXPECT_EQ(MemPack_FreeBytes(), afterTables) << "samples are in the sound memory only";
    EXPECT_EQ(sound.bankStack[0].bank, 33);
    EXPECT_EQ(sound.samples[0].address, 257);
    // The first bank begins at 257, and the next free place follows directly after it.
    EXPECT_EQ(sound.soundRamNext, 257 + sound.bankStack[0].size);
    EXPECT_GT(sound.bankStack[0].size, 0);
    ASSERT_TRUE(sound.songBank);
    EXPECT_GE(sound.songBank->songCount, 3);

    EXPECT_TRUE(SoundBank_Push(0, nullptr));
    // A push is followed by a load step. Bank 0 shares a sample with the boot bank, and this
    // sample must not move.
    EXPECT_EQ(Sound_LoadBankStep(), 1);
    EXPECT_EQ(sound.samples[0].address, 257) << "a sample that is loaded keeps its place";
}
