/*
 * Captures the running game into a buffer of `SaveStateBytes`, changes the game and checks what a
 * restore brings back and what it must leave alone. The first tests call `SaveState_Capture` and
 * `SaveState_ValidateAndRestore` directly; those with a `WorkFolder` go through the quick state's
 * file, where a request is only carried out by a later `Game_RunPass`. The tests work on the
 * globals of the running game, so several put back the settings or flags that they change.
 */
#include "game/asks/menus.h"
#include "game/engine/cards/progress.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/cards/slots_save.h"
#include "game/engine/frame_rate.h"
#include "game/engine/loading/load_queue.h"
#include "game/engine/loading/reloc_map.h"
#include "game/engine/random.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sequencer.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/xa.h"
#include "game/world/dev/dev_screen.h"
#include "menu/page.h"
#include "menu/pause_menu.h"
#include "menu/screens/main_menu.h"
#include "psx/console_space.h"
#include "psx/spu/spu_state.h"
#include "psx/spu/xa_stream.h"
#include "renderer/vram.h"
#include "states/chunk_file.h"
#include "states/quick_save.h"
#include "states/state_image.h"
#include "tests/support/running_game.h"
#include "tests/support/work_folder.h"

#include <utility>

class SaveState : public RunningGame {};

// An image must be complete and match this build and disc. Restoring it must give a game whose
// next capture equals the first one byte for byte.
TEST_F(SaveState, OnlyWholeImagesOfThisBuildComeBack) {
    std::vector<u8> image(SaveStateBytes);
    ASSERT_FALSE(SaveState_Capture(std::span(image).first(SaveStateBytes - 1)));
    ASSERT_TRUE(SaveState_Capture(image));
    const struct {
        std::size_t place;
        const char* why;
    } changes[] = {{0, "not a savestate"}, {4, "savestate format"}, {8, "its layout differs"}, {12, "its layout differs"},
                   {16, "saved by build"}, {80, "saved by build"},  {100, "another disc"},     {104 + 10 * 24 + 8, "(region MPAK)"}};
    // Flips the lowest bit of one byte, expects the refusal to print its reason, and flips the bit
    // back. The image is therefore whole again for the next place and for the restore below. The
    // last place is 104 + 240 + 8 = 352.
    for (const auto& change : changes) {
        image[change.place] ^= 1;
        testing::internal::CaptureStdout();
        EXPECT_FALSE(SaveState_Validate(image)) << change.place;
        EXPECT_NE(testing::internal::GetCapturedStdout().find(change.why), std::string::npos) << change.place;
        image[change.place] ^= 1;
    }
    EXPECT_FALSE(SaveState_Validate(Bytes(image).first(487)));
    EXPECT_FALSE(SaveState_Validate(Bytes(image).first(SaveStateBytes - 1)));

    // The counter must have moved on before the restore, otherwise finding the old value
    // afterwards would prove nothing.
    const i32 frames = Globals().frameCounter;
    for (int i = 0; i < 5; ++i) Game_RunPass();
    ASSERT_NE(Globals().frameCounter, frames);
    u32& songs = FixedBlock_As<u32, fixed_blocks::CustomSong>();  // start of the loaded songs; images contain no songs, so a restore must load them anew
    const u32 before = std::exchange(songs, 0);
    // Disturbs the random numbers and the frame rate mode as well. If the image holds them and the
    // restore misses one, the second capture differs from the first.
    Rand_Next();
    fps60Mode = !fps60Mode;
    ASSERT_TRUE(SaveState_ValidateAndRestore(image, false));
    EXPECT_EQ(songs, before);
    std::vector<u8> again(SaveStateBytes);
    ASSERT_TRUE(SaveState_Capture(again));
    EXPECT_EQ(Globals().frameCounter, frames);
    EXPECT_TRUE(image == again);
}

// The image is captured with 200 for each channel and stereo on, while the player's settings say
// 20, 0 and mono. Where the player has chosen, the settings win over the image.
TEST_F(SaveState, VolumesStayThoseOfThePlayer) {
    std::vector<u8> image(SaveStateBytes);
    for (const i32 channel : {EffectChannel, MusicChannel, VoiceChannel}) Sound_ChooseVolume(channel, 200);
    Sound_SetStereo(1);
    ASSERT_TRUE(SaveState_Capture(image));
    // closes menu pages of an earlier test; closing them later would overwrite `g_soundSettings`
    ASSERT_TRUE(SaveState_ValidateAndRestore(image, false));
    // The voice volume is left out here, so it counts as not chosen and the image's 200 stays.
    const SoundSettings before = std::exchange(g_soundSettings, {.fxVolume = 20, .musicVolume = 0, .stereo = 0});
    EXPECT_TRUE(SaveState_ValidateAndRestore(image, false));
    EXPECT_EQ(Sound_ChosenVolume(EffectChannel), 20);
    EXPECT_EQ(Sound_ChosenVolume(MusicChannel), 0);
    EXPECT_EQ(Sound_ChosenVolume(VoiceChannel), 200) << "never chosen";
    EXPECT_FALSE(Sound_GetStereo());
    g_soundSettings = before;
}

// The pause's picture covers a texel in video memory. After a restore, closing the pause must
// bring back the colour that was there before.
TEST_F(SaveState, TexturesBehindThePausePictureComeBackInAnotherProgram) {
    constexpr VramRect Texel{600, 20, 1, 1};
    constexpr u16 Colour = 0x1234;
    go(0);
    Vram_LoadImage(Texel, &Colour);
    // The pause menu may refuse to open at first, so each refusal runs one more pass, up to
    // `MostPasses`.
    for (int pass = 0; !PauseMenu_Open(); ++pass) ASSERT_TRUE(pass < MostPasses && Game_RunPass());
    Game_RunPass();
    u16 seen = Colour;
    Vram_ReadRect(&seen, Texel.x, Texel.y, 1, 1);
    ASSERT_NE(seen, Colour) << "the pause's picture lies there";
    std::vector<u8> image(SaveStateBytes);
    ASSERT_TRUE(SaveState_Capture(image));

    constexpr FixedBlock Packets = fixed_blocks::Placed.block[fixed_blocks::Primitives];  // not part of a state
    // Clears the block as if this program had never paused, so that a texture kept only there
    // could not come back.
    std::memset(PsxSpace_ToHost(Packets.address), 0, Packets.size);
    ASSERT_TRUE(SaveState_ValidateAndRestore(image, false));
    Pause_Close();
    Game_RunPass();
    Vram_ReadRect(&seen, Texel.x, Texel.y, 1, 1);
    EXPECT_EQ(seen, Colour);
}

// The sound page, which ends these samples, isn't open after a restore.
TEST_F(SaveState, NoSampleOfAVolumeGoesOnForEver) {
    std::vector<u8> image(SaveStateBytes);
    // Counts song slots that are playing and not paused, and adds the rolling bomb. A slot with
    // both flags set doesn't count.
    const auto heard = [] {
        i32 songs = 0;
        for (const SequenceSlot& slot : Sound_State().slots) songs += (slot.flags & (SlotFlag::Playing | SlotFlag::Paused)) == SlotFlag::Playing;
        return songs + Sound_IsEffectPlaying(ids::Sound::BombRoll);
    };
    // Pauses the game's own sound before taking the number to compare with; the sample of either
    // channel must then add exactly one.
    Sound_SetPaused(true);
    const i32 before = heard();
    for (const i32 channel : {EffectChannel, MusicChannel}) {
        Sound_SetAmbientMode(channel, 1);
        EXPECT_EQ(heard(), before + 1) << channel;
        // The image is taken while the sample plays, and the sample is stopped before the restore.
        // If it is heard afterwards, it came from the image.
        ASSERT_TRUE(SaveState_Capture(image));
        Sound_SetAmbientMode(channel, 0);
        ASSERT_TRUE(SaveState_ValidateAndRestore(image, false));
        EXPECT_EQ(heard(), before) << channel;
    }
    Sound_SetPaused(false);
}

TEST_F(SaveState, AStreamedTuneTakesThePlayersVolumeToo) {
    std::vector<u8> image(SaveStateBytes);
    Sound_ChooseVolume(MusicChannel, 200);
    ASSERT_TRUE(Xa_PlayTrack(ids::XaCategory::Music, ids::XaMusic::Race0));
    // The image must hold an audible stream, or the 0 after the restore could be the image's own
    // value.
    ASSERT_GT(g_spu.stream.volume[0], 0);
    ASSERT_TRUE(SaveState_Capture(image));
    const SoundSettings before = std::exchange(g_soundSettings, {.musicVolume = 0});
    EXPECT_TRUE(SaveState_ValidateAndRestore(image, false));
    EXPECT_TRUE(XaStream_IsActive());
    EXPECT_EQ(g_spu.stream.volume[0], 0);
    g_soundSettings = before;
}

// Saves a quick state and loads it once, so that its file exists when the function returns. The
// loop runs passes until a request to load is accepted, and the last pass carries out that load.
static void saveQuickState() {
    ASSERT_TRUE(QuickState_RequestSave());
    QuickState_RequestLoad();
    do Game_RunPass();
    while (!QuickState_RequestLoad());  // false while the first load waits for the state's file
    Game_RunPass();
}

// The request alone doesn't tell whether the state was accepted, because loading happens in the
// pass. The printed message decides, so these tests depend on its wording.
static bool isLoaded() {
    testing::internal::CaptureStdout();
    QuickState_RequestLoad();
    Game_RunPass();
    return testing::internal::GetCapturedStdout().find("loaded quick state") != std::string::npos;
}

TEST_F(SaveState, AnArcadeStateDoesNotBringItsAdventureAlong) {
    const WorkFolder folder;
    go(0);
    Progress_Adventure().rewardBits[0] = 1;  // loading the state must not bring this reward back
    saveQuickState();
    // Reward and best lap change after the state was saved. A load that took them from the state
    // would bring back reward 1 and the old time.
    Progress_Adventure().rewardBits[0] = 2;
    i32& bestLap = Progress_Records().track[3].normal.bestLap.time;
    bestLap = 777;
    EXPECT_TRUE(MemCardFlow_StoreSlots());
    EXPECT_TRUE(isLoaded());
    EXPECT_EQ(Progress_Adventure().rewardBits[0], 2u);
    EXPECT_EQ(bestLap, 777) << "the player's best times stay";
    Progress_Adventure().rewardBits[0] = 0;
}

TEST_F(SaveState, AQuickStateGoesBackOnlyIntoItsOwnAdventure) {
    const WorkFolder folder;
    Game().gameMode |= ids::GameMode::Adventure;
    go(ids::Level::DriftwoodShore);
    saveQuickState();
    EXPECT_TRUE(isLoaded());
    SlotsSave_PlayedProfile() = 2;
    EXPECT_FALSE(isLoaded()) << "another one with the same name";

    constexpr const char* File = "debug/states/quick.vekstates";
    std::vector<u8> state(std::filesystem::file_size(File) - 64);
    ASSERT_TRUE(ChunkFile_ReadFile(File, state));
    // Looks for the owner's text behind the image's `SaveStateBytes`. Changing its 0 to 2 makes
    // the file claim the profile 2 that is being played, and the load must still refuse it.
    const auto owner = std::search(state.begin() + SaveStateBytes, state.end(), std::begin("0 "), std::end("0 "));
    ASSERT_NE(owner, state.end());
    *owner = '2';
    ASSERT_TRUE(ChunkFile_WriteSingle(File, state, 0, 0));
    EXPECT_FALSE(isLoaded()) << "a stranger's that says it is this one";
    // Profile 0 saved the state, but the file now names 2, so it doesn't fit here either.
    SlotsSave_PlayedProfile() = 0;
    EXPECT_FALSE(isLoaded());
}

TEST_F(SaveState, AQuickStateGoesBackOnlyIntoItsOwnCup) {
    const WorkFolder folder;
    Game().gameMode |= ids::GameMode::Arcade;
    Game().gameMode2 |= ids::GameMode2::ArcadeCup;
    go(0);
    saveQuickState();
    EXPECT_TRUE(isLoaded());
    // Flipping the lowest bit gives a different cup, such as 1 for 0, and flipping it again below
    // gives the first one back.
    Game().cupId ^= 1;
    EXPECT_FALSE(isLoaded());
    Game().cupId ^= 1;
    Game().gameMode2 &= ~ids::GameMode2::ArcadeCup;
}

// Without its list of pointers the next hub could not be used, and the road there would lead nowhere.
TEST_F(SaveState, TheNextHubArrivesAlsoInAProgramThatDidNotBeginToLoadIt) {
    const WorkFolder folder;
    Game().gameMode |= ids::GameMode::Adventure;
    go(ids::Level::DriftwoodShore);
    // The level memories are numbered 1 and 2, so 3 minus the current one is the other: 1 gives 2,
    // and 2 gives 1. `inMemory` counts from 0, hence the `memory - 1` below.
    const i32 memory = 3 - Game().levelMemoryIndex;
    LoadQueue_AddHubBackground(Globals().bigfile, ids::Level::PrismHollow, memory);
    while (LoadQueue_State().current.kind != LoadKind::Buffer) Game_RunPass();
    saveQuickState();
    // The state was saved in the middle of loading. Clearing the pointer map imitates a program
    // that never began this load, so the map must come from the state before loading can finish.
    std::memset(&FixedBlock_As<u8, fixed_blocks::PointerMap>(), 0, fixed_blocks::Placed.block[fixed_blocks::PointerMap].size);
    EXPECT_TRUE(isLoaded());
    while (!LoadQueue_IsIdle()) Game_RunPass();
    EXPECT_TRUE(Globals().hubPacks.inMemory[memory - 1]);
}

// True if the relocation map has an entry for each texture pointer of the level's mesh. Pointers
// whose `raw` is 0 are skipped.
static bool areTexturesKnown(const LevelHeader& level) {
    for (u32 i = 0; i < level.mesh->blockCount; ++i)
        for (const TaggedConsolePtr& texture : level.mesh->blocks[i].texture)
            if (texture.raw && RelocMap_Query(&level, &texture) == 0) return false;
    return true;
}

TEST_F(SaveState, TheLevelKeepsItsPointersAlsoWhereAnotherLevelLayMeanwhile) {
    std::vector<u8> image(SaveStateBytes);
    go(0);
    ASSERT_TRUE(areTexturesKnown(*Game().level));
    ASSERT_TRUE(SaveState_Capture(image));
    const LevelHeader* const place = Game().level;
    go(3);
    // The test only means something if level 3 lies exactly where level 0 lay, because the map is
    // asked by address.
    ASSERT_EQ(Game().level.get(), place);
    ASSERT_TRUE(SaveState_ValidateAndRestore(image, false));
    EXPECT_TRUE(areTexturesKnown(*Game().level));
}

TEST_F(SaveState, APageThatWasOpenGivesWayToTheMenuBehindIt) {
    std::vector<u8> image(SaveStateBytes);
    // Gives the menus three passes to settle before asking which screen is shown.
    const auto pass = [] {
        for (int i = 0; i < 3; ++i) Game_RunPass();
        return std::string(DevScreen_Name());
    };
    const auto open = [] {
        Pages_Begin(
            "page", [] { return Page{.title = "Page"}; }, MainMenu_Open);
    };
    MainMenu_Open();
    open();
    ASSERT_EQ(pass(), "page");
    ASSERT_TRUE(SaveState_Capture(image));
    // Leaves the page before the restore, so that a page seen afterwards could only come from the
    // image.
    Pages_Leave();
    ASSERT_EQ(pass(), "menu");
    ASSERT_TRUE(SaveState_ValidateAndRestore(image, false));
    EXPECT_EQ(pass(), "menu");

    // Now the other way round: the image holds the menu, and the page is open only in the game
    // that gets replaced.
    ASSERT_TRUE(SaveState_Capture(image));
    open();
    ASSERT_EQ(pass(), "page");
    ASSERT_TRUE(SaveState_ValidateAndRestore(image, false));
    EXPECT_EQ(pass(), "menu") << "one that is open when another game takes its place is left first";
}
