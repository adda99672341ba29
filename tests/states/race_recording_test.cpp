/*
 * Records races, saves them as files and plays them back through the viewer, without running real
 * races. The tests put inputs straight into `g_viewer` or send them through Viewer_Input, and
 * Replay_FrameTime then stores a frame or hands out the recorded ticks. A saved recording has to
 * be selected and then loaded before it plays. Pausing, quick loads and the sandbox for memory
 * cards are tested on the same fixture. The viewer, the game and the card state are global, so
 * tests that pause or change them put them back.
 */
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "game/asks/recording.h"
#include "game/engine/cards/memory_card.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/cd.h"
#include "game/engine/mempack.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_load.h"
#include "game/world/kart/apply_stats.h"
#include "game/world/race/cheats.h"
#include "psx/disc/disc.h"
#include "psx/memcard/card_files.h"
#include "states/race_recording.h"
#include "states/replay_cards.h"
#include "states/viewer.h"
#include "tests/support/fresh_game.h"
#include "tests/support/sound.h"
#include "tests/support/test_disc.h"
#include "tests/support/work_folder.h"

#include <cstring>
#include <gtest/gtest.h>

using namespace ids;

namespace {
constexpr const char *Name = "BASCUS-90817Gabcdef", *File = "replays/slot0/BASCUS-90817Gabcdef.rpl";
// Stands in for the game's loop: it leaves an input as pending, and Replay_FrameTime stores it
// with the frame's ticks. With 0 frames the recorder is only armed.
void record(int frames) {
    Replay_ArmRecorder();
    for (int i = 0; i < frames; ++i) {
        g_viewer.recorded = {u32(i), u8(i), 128, 0};
        g_viewer.recordPending = true;
        // Ticks alternate between 32 and 33, so that a playback which repeats one value is
        // noticed. Ten frames have 5 * 32 + 5 * 33 = 325 ticks.
        i32 ticks = 32 + i % 2;
        Replay_FrameTime(ticks);
    }
}
class RaceRecording : public testing::Test {
protected:
    // `g_viewer` outlives the fixture, so a recording left in it would be seen by the next test.
    ~RaceRecording() override {
        Recording_Forget();
        g_viewer.active = false;
    }
    WorkFolder folder;
    FreshGame game{1, Level::DustbowlGorge, GameMode::TimeTrial};
};
}  // namespace

TEST_F(RaceRecording, PlaysWhatWasRecorded) {
    Game().frameCount = 5;
    record(10);
    ASSERT_TRUE(Recording_Save(Name));
    Recording_Finish();
    const std::string file = WorkFolder::read(File);
    // A head of 32 bytes, ten frames of 8 bytes each, and the kart's stats at the end.
    ASSERT_EQ(file.size(), 32u + 80u + sizeof(KartStats));
    // The length is given because the text has zero bytes, at which the string would otherwise
    // end.
    EXPECT_EQ(file.substr(0, 8), std::string("NGR1\x01\x00\x20\x00", 8));
    EXPECT_EQ(file[12], 10);
    EXPECT_EQ(file[24], 5);
    EXPECT_FALSE(Recording_Select(Name, Level::MarlinBay, 0)) << "it is of another track";
    ASSERT_TRUE(Recording_Select(Name, Level::DustbowlGorge, 0));
    ASSERT_TRUE(Recording_Load());
    g_viewer.active = true;
    Game().frameCount = 16;
    i32 ticks = 64, sum = 0;
    // Replay_FrameTime replaces the 64 with the recorded ticks before the loop adds them up.
    // Without that the sum would be 640.
    for (int i = 0; i < 10; ++i, sum += ticks) Replay_FrameTime(ticks);
    EXPECT_EQ(sum, 325);
    // The count is not set back to the recorded 5. It moves on from 16 to 21, which is 16 + 5 and
    // so has the low bits of the recorded count.
    EXPECT_EQ(Game().frameCount, 21);
}

TEST_F(RaceRecording, KeepsTheKartAsItWasWhenRecorded) {
    Driver* const kart = static_cast<Driver*>(AllocMem(sizeof(Driver)));
    std::memset(static_cast<void*>(kart), 0, sizeof(Driver));
    Game().drivers[0] = kart;
    i16& force = kart->stats.acceleration;
    force = 600;
    record(10);
    ASSERT_TRUE(Recording_Save(Name));
    // Sets the kart to `now`, loads the recording and returns what the kart has afterwards: the
    // recorded value, or still `now` if the file has none.
    const auto watchedWith = [&](i16 now) {
        force = now;
        EXPECT_TRUE(Recording_Select(Name, Level::DustbowlGorge, 0) && Recording_Load());
        return force;
    };
    g_viewer.active = true;
    EXPECT_EQ(watchedWith(480), 600);
    Stats_ReapplyPlayerOne();
    EXPECT_EQ(force, 600) << "the player's present choice is not for this race";
    // The stats are the last part of the file, so this cut leaves a file with head and frames
    // only, which must still load.
    std::filesystem::resize_file(File, std::filesystem::file_size(File) - sizeof(KartStats));
    EXPECT_EQ(watchedWith(480), 480) << "older files don't tell it";
}

TEST_F(RaceRecording, IsPlayedOnTheGroundOnWhichItWasDriven) {
    // Both directions are tried: recorded without the cheat and watched with it, then the reverse.
    for (const u32 then : {0u, u32(GameMode2::CheatIcyTracks)}) {
        Recording_Forget();
        g_viewer.active = false;
        Game().gameMode2 = then;
        const i32 driven = Cheats_TerrainFor(Terrain::Track);
        record(10);
        ASSERT_TRUE(Recording_Save(Name));
        ASSERT_TRUE(Recording_Select(Name, Level::DustbowlGorge, 0));
        // Flips only the cheat's bit, so the player's present setting is the opposite of the
        // recorded one. The check below makes sure that the flip really changes the ground;
        // otherwise the test would prove nothing.
        Game().gameMode2 = then ^ GameMode2::CheatIcyTracks;
        EXPECT_NE(Cheats_TerrainFor(Terrain::Track), driven);
        g_viewer.active = true;
        ASSERT_TRUE(Recording_Load());
        EXPECT_EQ(Cheats_TerrainFor(Terrain::Track), driven);
        Viewer_End();
        EXPECT_NE(Cheats_TerrainFor(Terrain::Track), driven) << "the player drives on";
    }
}

TEST_F(RaceRecording, HasEveryFrameAlsoWhileTheGamepadIsGone) {
    const u8* const packet = static_cast<const u8*>(AllocMem(8));
    Replay_ArmRecorder();
    // A null packet means that no gamepad is there. Its frame must be stored all the same, with no
    // buttons, or each later input would be played one frame too early.
    for (const u8* const there : {packet, static_cast<const u8*>(nullptr), packet}) {
        ControllerRecord pad = {};
        pad.packet = there;
        pad.held = there ? PadBit::Cross : 0;
        pad.steering = pad.vertical = 128;
        Viewer_Input(pad);
        i32 ticks = 32;
        Replay_FrameTime(ticks);
    }
    ASSERT_EQ(g_viewer.frames.size(), 3u);
    EXPECT_FALSE(g_viewer.frames[1].buttons & PadBit::Cross);
    EXPECT_TRUE(g_viewer.frames[2].buttons & PadBit::Cross);
}

TEST_F(RaceRecording, PausesInTheRecordingAreNotPlayed) {
    g_viewer.active = g_viewer.playing = true;
    g_viewer.frames = {{PadBit::Start | PadBit::Cross, 128, 128, 32}, {PadBit::Cross, 128, 128, 32}};
    ControllerRecord pad = {};
    Viewer_Input(pad);
    // The recorded frame holds Start and Cross, but only Cross reaches the game.
    EXPECT_EQ(pad.pressed, u32(PadBit::Cross));
    // Cross is held in both recorded frames, so in the second it is no new press. `pad.previous`
    // has no Cross, so the comparison must be with the recording's frame before. Start on the real
    // pad doesn't come through either.
    g_viewer.frame = 1;
    pad.held = pad.previous = PadBit::Start;
    Viewer_Input(pad);
    EXPECT_EQ(pad.pressed, 0u);
}

TEST_F(RaceRecording, ThePadSteersItOnceItsDisplayIsThere) {
    g_viewer.active = g_viewer.playing = true;
    g_viewer.frames.assign(9, {0, 128, 128, 32});
    const u8* const packet = static_cast<const u8*>(AllocMem(8));
    // Lets go first and then presses, because only a change from up to down counts as a press.
    // Returns whether the viewer is paused afterwards.
    const auto tap = [&] {
        for (const u32 held : {0u, u32(PadBit::Cross)}) {
            ControllerRecord pad = {};
            pad.held = held;
            pad.packet = packet;
            Viewer_Input(pad);
        }
        return g_viewer.paused;
    };
    // During the intro the same tap has no effect. Afterwards one tap pauses and the next goes on,
    // and the game's sound follows both times.
    Game().gameMode |= GameMode::StartIntro;
    EXPECT_FALSE(tap());
    Game().gameMode &= ~GameMode::StartIntro;
    EXPECT_TRUE(tap());
    EXPECT_TRUE(Globals().soundPaused);
    EXPECT_FALSE(tap());
    EXPECT_FALSE(Globals().soundPaused);
    // Ends what the taps began, so that no pause is left for the next test.
    Viewer_Reset();
}

TEST_F(RaceRecording, ALoopThatEndsOrBeginsInASingleStepDoesSoForGood) {
    // The sounds need the whole chain in this order: a fresh SPU, a valid disc image, the CD, the
    // sound file and then its banks.
    const FreshSpu spu;
    ASSERT_EQ(Disc_ValidateImage(TestDisc_Image().string(), true), DiscCheck::Valid);
    Cd_Init();
    ASSERT_EQ(Sound_StartUp("\\sounds\\kart.hwl;1"), 1);
    Sound_LoadBanksAtBoot();
    g_viewer.active = g_viewer.playing = true;
    g_viewer.frames.assign(9, {0, 128, 128, 32});
    const u8* const packet = static_cast<const u8*>(AllocMem(8));
    const auto tap = [&](u32 button) {
        for (const u32 held : {0u, button}) {
            ControllerRecord pad = {};
            pad.held = held;
            pad.packet = packet;
            Viewer_Input(pad);
        }
    };
    // `before` is a loop that plays before the pause, `after` one that begins during it.
    u32 before = Sound_PlayEffectDefault(Sound::Barrel, SoundPlain), after = 0;
    tap(PadBit::Cross);
    // Cross has paused the race, and Square lets a single frame run. Within that frame one loop
    // ends, another begins and a short sound is started; Viewer_AfterFrame then closes the step.
    tap(PadBit::Square);
    Sound_StopHandleSlot(&before);
    Sound_UpdateLoop(&after, Sound::MineCart, SoundWordDefault);
    Sound_PlayEffectDefault(Sound::Lap, SoundPlain);
    Viewer_AfterFrame();
    EXPECT_EQ(Globals().activeVoices.count, 0) << "the picture stands still, so nothing is heard";
    // Going on must bring back the loops as they are after the step, not as they were when the
    // pause began.
    tap(PadBit::Cross);
    EXPECT_FALSE(Sound_IsEffectPlaying(Sound::Barrel));
    EXPECT_TRUE(Sound_IsEffectPlaying(Sound::MineCart));
    EXPECT_FALSE(Sound_IsEffectPlaying(Sound::Lap)) << "it belongs to a moment long ago";
    Viewer_Reset();
}

TEST_F(RaceRecording, IsPausedAfterAQuickLoadIfItWasWhenSaved) {
    record(10);
    ASSERT_TRUE(Recording_Save(Name));
    ASSERT_TRUE(Recording_Select(Name, Level::DustbowlGorge, 0) && Recording_Load());
    g_viewer.active = true;
    const u32 running = Game().gameMode;
    // Does what matters of a quick load: puts back the saved mode and sound pause, then lets the
    // recording follow them.
    const auto load = [](u32 mode, i32 soundPaused) {
        Game().gameMode = mode;
        Globals().soundPaused = soundPaused;
        Recording_FollowState(Game());
    };
    const u8* const packet = static_cast<const u8*>(AllocMem(8));
    for (const u32 held : {0u, u32(PadBit::Cross)}) {
        ControllerRecord pad = {};
        pad.held = held;
        pad.packet = packet;
        Viewer_Input(pad);
    }
    ASSERT_TRUE(Viewer_HoldsFrame());
    // The pause is part of the game mode, so this value stands for a state saved while paused and
    // `running` for one saved before.
    const u32 paused = Game().gameMode;
    load(running, 0);
    EXPECT_FALSE(Viewer_HoldsFrame()) << "the sounds of the race play on, too";
    load(paused, 1);
    EXPECT_TRUE(Viewer_HoldsFrame());
    Viewer_End();
    load(paused, 1);
    EXPECT_TRUE(Viewer_HoldsFrame()) << "also from the end of the race";
    Viewer_Reset();
    // The mode loaded last had the pause in it. Viewer_Reset has to take it out again, or the game
    // would stay paused without a viewer.
    EXPECT_EQ(Game().gameMode, running);
    EXPECT_FALSE(Globals().soundPaused);
}

TEST_F(RaceRecording, FollowsAQuickLoad) {
    record(10);
    ASSERT_TRUE(Recording_Save(Name));
    ASSERT_TRUE(Recording_Select(Name, Level::DustbowlGorge, 0));
    ASSERT_TRUE(Recording_Load());
    g_viewer.active = true;
    Game().levelFrameCount = 0;
    i32 ticks;
    const auto watch = [&](int frames) {
        // The level's count goes up before each frame time, as it has to stand for the number of
        // frames watched. FollowState finds its place in the recording by this count.
        for (; frames > 0; --frames) ++Game().levelFrameCount, Replay_FrameTime(ticks);
    };
    watch(4);
    const i32 saved = Game().levelFrameCount;
    watch(3);
    Game().levelFrameCount = saved;
    Recording_FollowState(Game());
    // Seven frames were watched, and the state was saved after four, so playback goes on with
    // frame 4.
    EXPECT_EQ(g_viewer.frame, 4u);
    // Four and six frames use up all ten, and the viewer stops after that frame. A load from
    // before the end must start it again.
    watch(6);
    Viewer_AfterFrame();
    EXPECT_FALSE(g_viewer.playing) << "it has run out";
    Game().levelFrameCount = saved;
    Recording_FollowState(Game());
    EXPECT_TRUE(g_viewer.playing);
    EXPECT_EQ(g_viewer.frame, 4u);

    Recording_Forget();
    record(5);
    // A quick load while recording joins frames of two attempts, so the recording can't be saved
    // any more.
    Recording_FollowState(Game());
    EXPECT_FALSE(Recording_Save(Name)) << "two attempts in one";
}

TEST_F(RaceRecording, DamagedOnesAreRefusedWithTheirRate) {
    record(3);
    ASSERT_TRUE(Recording_Save(Name));
    Recording_Finish();
    const std::string good = WorkFolder::read(File);
    // Writes the good file with one byte changed and asks for its rate. The answer is 60 or 30 by
    // byte 18, and 0 for a file that is refused.
    const auto rateWith = [&](std::size_t at, char value) {
        std::string file = good;
        file[at] = value;
        WorkFolder::write(File, file);
        return Recording_ProbeRate(Name);
    };
    EXPECT_EQ(rateWith(18, 1), 60);
    EXPECT_EQ(rateWith(18, 0), 30);
    for (const std::size_t at : {0, 4, 6, 16}) EXPECT_EQ(rateWith(at, 9), 0) << at;
    // Byte 12 is the low byte of the number of frames. 99 frames would need 792 bytes, but three
    // were recorded, which take 24.
    EXPECT_EQ(rateWith(12, 99), 0) << "more frames than the file has";
    EXPECT_EQ(rateWith(12, 0), 0);
    // An attempt without frames can't be saved, and trying to do so also removes the file of the
    // earlier race.
    record(0);
    EXPECT_FALSE(Recording_Save(Name));
    EXPECT_FALSE(std::filesystem::exists(File)) << "the old race is not the ghost's";
}

TEST_F(RaceRecording, ARecordedRunNeverTouchesTheRealCards) {
    const auto put = [](const char* text) { return MemCard_WriteFile("bu00:BASCUS-90817-SLOTS", Bytes_Of(text)); };
    ASSERT_EQ(put("real"), CardFile::Done);
    Card_State().queued = {CardCode::Store, 0};
    EXPECT_FALSE(Replay_PrepareMemcardSandbox("report/memcard.seed", "report/memcard.recording")) << "a store is under way";
    Card_State().queued = {};
    // From here to the release, card writes go to the recording folder. The seed keeps the cards
    // as they were at the start.
    ASSERT_TRUE(Replay_PrepareMemcardSandbox("report/memcard.seed", "report/memcard.recording"));
    ASSERT_EQ(put("sandbox"), CardFile::Done);
    Replay_ReleaseMemcardSandbox();
    EXPECT_EQ(WorkFolder::read("memcards/slot0/BASCUS-90817-SLOTS"), "real");
    EXPECT_EQ(WorkFolder::read("report/memcard.recording/slot0/BASCUS-90817-SLOTS"), "sandbox");

    // Playback starts from the seed, so it must find "real" and not what the recording wrote
    // later. Its folder is deleted on release, while the recording's folder stays.
    ASSERT_TRUE(Replay_EnterPlaybackSandbox("report/memcard.seed", "report/memcard.playback"));
    u8 found[4];
    EXPECT_EQ(MemCard_ReadFile("bu00:BASCUS-90817-SLOTS", found, 0), CardFile::Done);
    EXPECT_EQ(std::string(found, found + 4), "real");
    Replay_ReleaseMemcardSandbox();
    EXPECT_FALSE(std::filesystem::exists("report/memcard.playback"));
    EXPECT_FALSE(MemCard_HasFolderOverride());
}

TEST_F(RaceRecording, WhatWasSavedBeforeACrashIsOnThePlayersCard) {
    const std::string own = "memcards/slot0/BASCUS-90817-SLOTS", note = "debug/recording.txt";
    for (const char* const since : {"", "won since"}) {
        WorkFolder::write(own, "real");
        WorkFolder::write(note, "");
        ASSERT_TRUE(Replay_PrepareMemcardSandbox("report/memcard.seed", "report/memcard.recording"));
        ASSERT_EQ(MemCard_WriteFile("bu00:BASCUS-90817-SLOTS", Bytes_Of("recorded")), CardFile::Done);
        // The note as it is during a recording. The release below is the normal end, after which
        // there must be nothing to bring over.
        const std::string kept = WorkFolder::read(note);
        Replay_ReleaseMemcardSandbox();
        Replay_KeepInterruptedProgress();
        EXPECT_EQ(WorkFolder::read(own), "real") << "nothing was interrupted";
        // This note names folders, too, but was not written by the recorder, so no file may be
        // copied on its word.
        WorkFolder::write(note, "memcards\nmemcards\nreport/memcard.recording\n");
        Replay_KeepInterruptedProgress();
        EXPECT_EQ(WorkFolder::read(own), "real") << "others have sent the note";
        WorkFolder::write(note, kept);  // the note of an interrupted recording
        // Text in `since` stands for progress made after the crash. This newer card must win over
        // the recorded one; without it, the recorded save is taken.
        if (*since) WorkFolder::write(own, since);
        Replay_KeepInterruptedProgress();
        EXPECT_EQ(WorkFolder::read(own), *since ? since : "recorded");
        // Undoes the copy and calls again. The note must be used up by now, or each later start
        // would overwrite new progress.
        WorkFolder::write(own, "real");
        Replay_KeepInterruptedProgress();
        EXPECT_EQ(WorkFolder::read(own), "real") << "once";
    }
}
