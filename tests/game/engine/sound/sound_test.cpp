// The sound engine, mostly with the sounds of the test disc.
#include "core/files.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/level_sound.h"
#include "game/engine/sound/music.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/sound_bank.h"
#include "game/engine/sound/sound_load.h"
#include "game/engine/sound/sound_voice.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/sound/xa.h"
#include "game/engine/thread.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/kart_effects.h"
#include "game/world/race/race_music.h"
#include "game/world/robot/robot_hits.h"
#include "psx/disc/voices.h"
#include "psx/disc/xa_track.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_snapshot.h"
#include "psx/spu/spu_state.h"
#include "psx/spu/xa_stream.h"
#include "tests/support/console_static.h"
#include "tests/support/made_racer.h"
#include "tests/support/places.h"
#include "tests/support/sound_engine.h"

#include <cstring>
#include <gtest/gtest.h>
#include <memory>

using namespace ids;

namespace {
class OtherSoundArchive : public SoundEngine {  // half of all sounds are in a bank that no level calls its own, and the first song bank is empty
    // The fixture is the same as `SoundEngine` except for the disc it starts with.
    void SetUp() override { start("elsewhere"); }
};
}  // namespace

// Sounds that a level's own banks lack must still be found: menu sounds in every level tried here,
// and kart sounds and engines where there is driving. A song must find its samples too.
TEST_F(OtherSoundArchive, LevelsFindWhatTheirBanksLack) {
    for (const i32 level : {Level::MainMenu, Level::Credits44, Level::MarlinBay, Level::PrismHollow}) {
        Sound_LoadBanksForLevel(level, 8);
        for (const i32 effect : {Sound::MenuMove, Sound::MenuChoose, Sound::MenuBack, Sound::MenuRefuse})
            EXPECT_NE(Sound_PlayEffectDefault(effect, SoundPlain), 0u) << effect << " in level " << level;
        if (isDrivenLevel(level)) {
            for (const i32 effect : {Sound::Hop, Sound::TurboBoost, Sound::CrateBreak}) EXPECT_NE(Sound_PlayEffectDefault(effect, SoundPlain), 0u) << effect;
            for (const i32 engine : {Kart_EngineOfSeat(0), EngineSound::Others0}) EXPECT_TRUE(Sound_StartEngine(engine, SoundWordDefault)) << engine;
        }
        Xa_HandleEvent(AudioEvent::MenuSong39);
        play(30);
        int notes = 0;
        // Counts music voices that have a sample address. A voice without one would be active but
        // have nothing to play.
        Sound_EachActiveVoice([&](const SoundVoice& voice) { notes += voice.kind == MusicVoice && Sound_State().pending[voice.voiceIndex].sampleAddress; });
        EXPECT_GT(notes, 0) << level;
        // Ends everything, so the next level starts with all its voices free.
        Sound_StopAllEx(nullptr, 1, 1);
    }
}

// The sound processor has 24 voices. When all are taken a new effect is refused with handle 0 and
// does not push out an older one, and a voice that is stopped can be used again at once.
TEST_F(SoundEngine, TwentyFourEffectsAtOnceAndNoMore) {
    Sound_SetChannelVolume(EffectChannel, 60);
    u32 handles[24];
    for (int i = 0; i < 24; ++i) ASSERT_NE(handles[i] = Sound_PlayEffectDefault(Sound::CrateBreak + i, SoundPlain), 0u);
    EXPECT_EQ(Sound_PlayEffectDefault(Sound::Lap, SoundPlain), 0u);
    const Recording sound = play(12);
    Sound_Save("effects-24", sound);
    EXPECT_GT(Sound_Measure(sound).left, 0.02);
    EXPECT_EQ(playing(), 24) << "at least a third of a second";
    Sound_StopHandle(handles[7]);
    EXPECT_EQ(playing(), 23);
    EXPECT_NE(Sound_PlayEffectDefault(Sound::Lap, SoundPlain), 0u);
    play(60);
    EXPECT_EQ(playing(), 3) << "loops go on";
}

TEST_F(SoundEngine, HandlesAndModes) {
    // The serial number forms the upper half of a handle. After 0xFFFF it goes on with 1 and skips
    // 0.
    Sound_State().soundHandleSerial = 0xFFFF;
    const u32 first = Sound_PlayEffectDefault(Sound::Lap, SoundPlain);
    EXPECT_EQ(first, u32(Sound::Lap) | 1u << 16);
    // `SoundOnce` refuses while the same effect still plays. `SoundRetrigger` allows a second
    // voice, but not within the first ten frames.
    EXPECT_EQ(Sound_PlayEffectDefault(Sound::Lap, SoundOnce), 0u);
    play(5);
    Sound_PlayEffectDefault(Sound::Lap, SoundRetrigger);
    EXPECT_EQ(playing(), 1) << "the first began less than ten frames ago";
    play(10);
    Sound_PlayEffectDefault(Sound::Lap, SoundRetrigger);
    EXPECT_EQ(playing(), 2);
    EXPECT_EQ(Sound_UpdateHandle(first, SoundWordDefault), 1) << "also when it has ended";
    // This handle names effect 65535, which the table does not have.
    EXPECT_EQ(Sound_UpdateHandle(0xFFFF, SoundWordDefault), 0);
    EXPECT_EQ(Sound_PlayEffectDefault(9999, SoundPlain), 0u);
    EXPECT_EQ(Sound_PlayEffectDefault(-1, SoundPlain), 0u);
}

TEST_F(SoundEngine, VolumeBalanceAndPitch) {
    SoundEffect& effect = Sound_State().effects[Sound::Lap];
    // With everything at its highest the product 255 * 255 * 255 >> 10 is 16192, the base for the
    // shares below.
    effect.volume = 255, effect.pitch = 4096;
    Sound_SetChannelVolume(EffectChannel, 255);
    const u32 handle = Sound_PlayEffect(Sound::Lap, SoundPlain, SoundWordDefault);
    // In the middle each side gets about 0.7 of the full volume: 179 and 181 of 256, or 11321 and
    // 11448.
    EXPECT_EQ(paramsOf(handle).volumeLeft, 16192 * 179 >> 8);
    EXPECT_EQ(paramsOf(handle).volumeRight, 16192 * 181 >> 8);
    // One word carries volume, pitch, balance and echo. Pitch 0 halves 4096 to 2048, and balance
    // 255 leaves nothing on the left.
    Sound_UpdateHandle(handle, Sound_Word(255, 0, 255, true));
    EXPECT_EQ(paramsOf(handle).volumeLeft, 0);
    EXPECT_EQ(paramsOf(handle).pitch, 2048) << "an octave down";
    EXPECT_EQ(paramsOf(handle).echo, 1);
    Sound_SetStereo(0);
    Sound_SetChannelVolume(EffectChannel, 128);
    // In mono both sides get the whole product, 8128. The voice already plays, so the new settings
    // must reach it without another update of its handle.
    EXPECT_EQ(paramsOf(handle).volumeLeft, 255 * 255 * 128 >> 10);
    EXPECT_EQ(paramsOf(handle).volumeLeft, paramsOf(handle).volumeRight);

    Sound_SetChannelVolume(VoiceChannel, 0);
    EXPECT_EQ(paramsOf(Sound_PlayEffectDefault(Sound::VoiceA, SoundPlain)).volumeLeft, 0) << "short cries, too, are speech";

    Sound_SaveVolumes();
    // The argument is the part taken away, out of 4096: 2048 leaves half of 128, and 0 leaves all
    // of it. The result is worked out from the saved volume, so ducking twice does not add up.
    Sound_DuckVolumes(2048);
    EXPECT_EQ(Sound_GetChannelVolume(EffectChannel), 64);
    Sound_DuckVolumes(0);
    EXPECT_EQ(Sound_GetChannelVolume(EffectChannel), 128);
    Sound_BeginFxFadeOut();
    play(70);
    EXPECT_EQ(Sound_GetChannelVolume(EffectChannel), 0);
    Sound_EndFxFadeOut();
    EXPECT_EQ(Sound_GetChannelVolume(EffectChannel), 128);
}

// Without the intro, the saved game is read while the first level loads.
TEST_F(SoundEngine, ASavedVolumeOutlastsTheFadeOfALoadingLevel) {
    Progress_Records().options.fxVolume = 99;
    Sound_BeginFxFadeOut();
    play(10);
    // The new volume arrives in the middle of the fade. It may not be heard yet, but it must
    // replace the volume that the end of the fade brings back.
    Sound_ApplyOptionVolumes();
    play(1);
    EXPECT_LT(Sound_GetChannelVolume(EffectChannel), 215) << "the fade goes on";
    Sound_EndFxFadeOut();
    EXPECT_EQ(Sound_GetChannelVolume(EffectChannel), 99);
}

// The caller's slot holds the handle of its loop, or 0 for none. Updating starts the loop if
// needed, keeps it while the sound is the same and replaces it when another sound is asked for.
TEST_F(SoundEngine, LoopsFollowTheirOwner) {
    u32 slot = 0;
    Sound_UpdateDistanceLoop(&slot, Sound::MineCart, 300);
    // At a distance of 300 the loop has its full volume, worked out here with the channel volume
    // 215 and the balance in the middle.
    EXPECT_EQ(paramsOf(slot).volumeLeft, [&] {
        VoiceParams full{};
        Sound_PanVolume(full, 255 * Sound_State().effects[Sound::MineCart].volume * 215 >> 10, 128);
        return full.volumeLeft;
    }());
    const u32 handle = slot;
    Sound_UpdateDistanceLoop(&slot, Sound::MineCart, 5999);
    EXPECT_EQ(slot, handle);
    Sound_UpdateLoop(&slot, Sound::Barrel, SoundWordDefault);
    EXPECT_NE(slot, handle);
    EXPECT_EQ(playing(), 1);
    // The range ends at 6000: at 5999 the loop still had its handle, and here it is stopped and
    // the slot cleared.
    Sound_UpdateDistanceLoop(&slot, Sound::Barrel, 6000);
    EXPECT_EQ(slot, 0u);
    EXPECT_EQ(playing(), 0);

    FadeLoop fade{};
    // Seven calls of 8 give 56, and the eighth stops at the target 60 instead of passing it. On
    // the way down the loop ends once the volume is 0.
    for (int i = 0; i < 10; ++i) Sound_FadeLoop(&fade, Sound::Burn, 60, 8);
    EXPECT_EQ(fade.volume, 60u);
    EXPECT_TRUE(Sound_IsEffectPlaying(Sound::Burn));
    for (int i = 0; i < 10; ++i) Sound_FadeLoop(&fade, Sound::Burn, 0, 8);
    EXPECT_FALSE(Sound_IsEffectPlaying(Sound::Burn));
}

// A pause takes all voices away and later brings back the loop, the engine and the notes. The song
// must go on at the tick where it stood.
TEST_F(SoundEngine, PauseKeepsEverythingForLater) {
    const u32 loop = Sound_PlayEffectDefault(Sound::MineCart, SoundPlain);
    Sound_StartEngine(0, SoundWordDefault);
    Music_Play(Song::Level, 0, nullptr, 0);
    play(30);
    const int before = playing();
    const u32 ticks = Sound_State().slots[0].elapsed;
    Sound_SetPaused(true);
    const Recording silence = play(30);
    // The first 15 frames are left out, as voices may still be dying away.
    EXPECT_LT(Sound_Measure(silence, 15 * AudioFramesPerBlank).peak, 4);
    EXPECT_EQ(playing(), 0);
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
    Sound_SetPaused(false);
    // The menu sound from the pause is not counted, since only what played before comes back.
    EXPECT_EQ(playing(), before);
    EXPECT_TRUE(paramsOf(loop).volumeLeft);
    EXPECT_EQ(Sound_State().slots[0].elapsed, ticks);
    EXPECT_GT(Sound_Measure(play(30)).left, 0.01);

    Sound_SetPaused(true);
    EXPECT_EQ(playing(), 0);
    Sound_SetPaused(false);
    // With 1 as the first argument the song runs on. With 0, below, everything ends but the menu
    // sound.
    Sound_StopVoices(1, 0, 0);
    play(5);
    EXPECT_GT(Sound_State().slots[0].elapsed, ticks);
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
    Sound_StopVoices(0, 0, 0);
    EXPECT_EQ(playing(), 1) << "menu sounds stay";
}

// Each bank lies in sound memory behind the one before. Popping therefore frees memory only from
// the top, and a sample is given up with the last bank that has it.
TEST_F(SoundEngine, BanksAreAStack) {
    SoundEngineState& s = Sound_State();
    const u16 next = s.soundRamNext;
    EXPECT_TRUE(s.samples[0].address);
    // Seven banks on top of the boot bank fill the stack's eight places.
    for (int i = 1; i < 8; ++i) {
        ASSERT_TRUE(SoundBank_Push(i, nullptr));
        Sound_LoadBankStep();
    }
    EXPECT_FALSE(SoundBank_Push(8, nullptr)) << "eight at most";
    EXPECT_GT(s.soundRamNext, next);
    for (int i = 1; i < 8; ++i) SoundBank_Pop();
    // After as many pops as pushes the next free place is where it was at the start.
    EXPECT_EQ(s.soundRamNext, next);
    EXPECT_TRUE(s.samples[0].address) << "the boot bank has it still";
    SoundBank_PopAll();
    EXPECT_FALSE(s.samples[0].address);
    EXPECT_EQ(Sound_PlayEffectDefault(Sound::Lap, SoundPlain), 0u);
    const i32 free = MemPack_FreeBytes();
    for (i16 i = 0; i < 8; ++i) Globals().characterIds[i] = i;
    Sound_LoadBanksForLevel(Level::MarlinBay, 8);
    EXPECT_NE(Sound_PlayEffectDefault(Sound::Lap, SoundPlain), 0u);
    EXPECT_EQ(MemPack_FreeBytes(), free);
    // Other characters need other banks, and one place on the stack must still stay free.
    for (i16 i = 0; i < 8; ++i) Globals().characterIds[i] = i16(8 + i);
    Sound_LoadBanksForLevel(Level::MarlinBay, 8);
    EXPECT_LT(s.bankDepth, std::size(s.bankStack)) << "a track may bring its own music";
}

TEST_F(SoundEngine, PlaysASongInTime) {
    Music_Play(Song::Level, 0, nullptr, 0);
    const Recording sound = play(480);
    Sound_Save("song", sound);
    const SequenceSlot& slot = Sound_State().slots[0];
    // 120 * 24 / 60 are 48 ticks a second, or 0.8 in each of 60 updates, and 0.8 * 65536 is 52428
    // with the fraction cut off.
    EXPECT_EQ(slot.ticksPerUpdate, 52428u) << "120 beats of 24 ticks";
    // 480 updates of 0.8 would be 384, but the fraction that was cut off leaves the count just
    // below it.
    EXPECT_EQ(slot.elapsed, 383u);
    EXPECT_EQ(slot.trackCount, 6);
    const SoundFigures figures = Sound_Measure(sound);
    EXPECT_GT(figures.left, 0.02);
    EXPECT_EQ(figures.clipped, 0);
    for (std::size_t second = 0; second < 8; ++second) EXPECT_GT(Sound_Measure(sound, second * AudioRate, AudioRate).peak, 500) << second;
    const Recording again = play(60);
    EXPECT_GT(Sound_Measure(again).left, 0.01) << "it goes around";

    // Asking for the song that already plays only changes its tempo, 120 + 60. Its position stays
    // at 431, which is 540 updates in.
    Music_Play(Song::Level, 60, nullptr, 0);
    EXPECT_EQ(slot.tempo, 180);
    EXPECT_EQ(slot.elapsed, 431u) << "the same song goes on";
    Music_Play(Song::HelperMask, 0, nullptr, 0);
    EXPECT_EQ(slot.song, Song::HelperMask);
    // After the fade no song is current, which reads as -1.
    Music_FadeOutCurrent();
    play(40);
    EXPECT_EQ(playing(), 0);
    EXPECT_EQ(Music_GetCurrent(), -1);
    Music_Play(Song::HelperMask, 0, nullptr, 0);
    Music_StopAll();
    Music_Play(Song::HelperMask, 0, nullptr, 0);
    EXPECT_TRUE(slot.flags & SlotFlag::Playing) << "stopped songs can start again";
}

// Key 60 plays a sample at its own pitch and every 12 keys double it. The bend is neutral at 128
// and reaches two semitones down at 0.
TEST_F(SoundEngine, NotesHaveTheirPitch) {
    EXPECT_EQ(Music_NotePitch(4096, 60, 128), 4096);
    EXPECT_EQ(Music_NotePitch(4096, 72, 128), 8192);
    EXPECT_EQ(Music_NotePitch(4096, 60, 0), 3649) << "two semitones down";
    // A bend of 32 out of 128 is a quarter of two semitones, so half a semitone or 1/24 of an
    // octave.
    EXPECT_EQ(Music_NotePitch(4096, 60, 160), u16(4096 * std::exp2(1 / 24.)));
    // Four octaves up would be 4096 * 16 = 65536, which no longer fits into 16 bits, and the
    // result is 0.
    EXPECT_EQ(Music_NotePitch(4096, 108, 128), 0);
    // 48 * 120 / 60 are 96 ticks a second, so 1.6 in each update and 104857 in 1/65536 of a tick.
    EXPECT_EQ(Music_TicksPerUpdate(48, 120, 60), 104857u);
}

TEST_F(SoundEngine, HubsHearTheirOwnLayer) {
    Game().levelId = Level::DriftwoodShore;
    Xa_HandleEvent(AudioEvent::HubLayers);
    const SequenceSlot& slot = Sound_State().slots[0];
    // Writes one digit for each track, 1 if the track is meant to be heard. This looks at the
    // target, as the volume itself follows only slowly.
    const auto volumes = [&] {
        std::string out;
        for (u32 i = 0; i < slot.trackCount; ++i) out += slot.tracks[i]->targetVolume ? '1' : '0';
        return out;
    };
    EXPECT_EQ(volumes(), "010100") << "the drums and a tune of its own";
    play(10);
    EXPECT_EQ(volumes(), "010100") << "its tracks begin by setting their volumes";
    // Track 3 belongs to both hubs, while track 1 gives way to track 5. The targets change at
    // once, and 260 frames later the volumes have arrived.
    Music_SetHubLayer(Level::IronspireKeep);
    EXPECT_EQ(volumes(), "000101");
    play(260);
    EXPECT_EQ(slot.tracks[5]->volume, 255);
    EXPECT_EQ(slot.tracks[1]->volume, 0);
}

// A mask's song replaces the track's own only if the song bank has it. Otherwise the request must
// leave the running song alone.
TEST_F(SoundEngine, AMaskWithoutASongLeavesTheTracksOwn) {
    Thread& mask = Console_Static<Thread>();
    Driver& kart = Console_Static<Driver>();
    mask.modelIndex = Model::VillainMask;
    kart.maskObject = &mask;
    Game().drivers[0] = &kart;
    Game().playerCount = 1;
    Music_PlayRaceSong(0);
    EXPECT_EQ(Music_GetCurrent(), Song::VillainMask);
    Sound_State().songBank->songCount = 1;  // as in the music of many custom tracks
    Music_StopAll();
    kart.maskObject = nullptr;
    Music_PlayRaceSong(0);
    play(60);
    const u32 ticks = Sound_State().slots[0].elapsed;
    kart.maskObject = &mask;
    // The elapsed ticks must grow past the earlier value: a stopped song would stand still.
    Music_PlayRaceSong(0);
    play(60);
    EXPECT_GT(Sound_State().slots[0].elapsed, ticks);
    EXPECT_GT(playing(), 0);
}

// A mask changes the song, and the track's song starts anew when the mask is gone. It then needs
// the volume that fits the stage of the race, 90 or 190, and not simply the usual one.
TEST_F(SoundEngine, AfterAMaskTheSongIsAsQuietAsBefore) {
    Thread& mask = Console_Static<Thread>();
    Driver& kart = Console_Static<Driver>();
    mask.modelIndex = Model::HelperMask;
    GameState& game = Game();
    game.drivers[0] = &kart;
    game.playerCount = 1;
    game.levelId = Level::MarlinBay;
    game.overlayIndex = Overlay::Race;
    game.gameMode = GameMode::Arcade;
    constexpr i16 AnnouncesLastLap = 4, ToTheFlag = 5;  // stages of the music
    const struct {
        i16 stage;
        u8 laps;
        int volume;
    } moments[] = {{ToTheFlag, 1, 90}, {AnnouncesLastLap, 3, 90}, {ToTheFlag, 3, 190}};
    for (const auto& moment : moments) {
        game.lapCount = moment.laps;
        game.race.musicStage = moment.stage;
        // The kart is without a mask, then with one, then without again, for 30 frames each.
        for (const bool masked : {false, true, false}) {
            kart.maskObject = masked ? &mask : nullptr;
            for (int frame = 0; frame < 30; ++frame) RaceMusic_Update(game), play(1);
            EXPECT_EQ(Music_GetCurrent(), masked ? Song::HelperMask : Song::Level);
        }
        EXPECT_EQ(Sound_State().slots[0].volume, moment.volume) << moment.stage << ", laps " << int(moment.laps);
        Music_StopAll();
    }
}

// A requested change fades the song for a race track but not for the garage, where it plays on. A
// restart fades it in either case.
TEST_F(SoundEngine, TheSongFadesWhileTheScreenIsCovered) {
    const struct {
        i32 step, level;
        bool fades;
    } cases[] = {{LoadStep::None, Level::MarlinBay, false},
                 {LoadStep::ChangeRequested, Level::MarlinBay, true},
                 {LoadStep::ChangeRequested, Level::Garage, false},
                 {LoadStep::RestartRequested, Level::Garage, true}};
    for (const auto& c : cases) {
        Music_Play(Song::Level, 0, nullptr, 0);
        Globals().loadStep = c.step;
        Globals().pendingModeArg = c.level;
        for (int blank = 0; blank < 100; ++blank) LevelSound_UpdateStream(), play(1);
        EXPECT_EQ(Sound_State().slots[0].volume, c.fades ? 0 : 190) << c.step << ", level " << c.level;
        Music_StopAll();
    }
}

// A cart that has reached the end of its path begins again far away.
TEST_F(SoundEngine, AnObjectThatJumpsAwayIsNoLongerHeard) {
    Game().playerCount = 1;
    static auto& cart = Console_Static<Instance>();
    u32 loop = 0;
    // Puts the cart at a distance straight ahead, updates its loop and gives the left volume.
    const auto loudness = [&](i32 distance) {
        cart.matrix.t = {0, 0, distance};
        Sound_UpdateAtInstance(&loop, Sound::MineCart, cart);
        return paramsOf(loop).volumeLeft;
    };
    // A cart that is out of range from the beginning gets no voice at all.
    EXPECT_EQ(loudness(20000), 0);
    EXPECT_EQ(loop, 0u);
    const i16 near = loudness(400);
    const u32 handle = loop;
    EXPECT_GT(near, 0);
    // A loop that has begun is only silenced out of range and keeps its voice. When the cart comes
    // back it goes on under the same handle.
    EXPECT_EQ(loudness(20000), 0);
    EXPECT_EQ(loudness(400), near);
    EXPECT_EQ(loop, handle);
}

TEST_F(SoundEngine, ALoopThatPausesForAMomentDoesNotBeginAnew) {
    u32 loop = 0;
    Sound_UpdateLoop(&loop, Sound::TyreSkid, Sound_Word(40));
    const u32 first = loop;
    const i16 loud = paramsOf(first).volumeLeft;
    // Three frames take away more than half of the volume but do not end the voice, so the next
    // update can raise it again. Fifteen frames end it and clear the slot.
    for (int frame = 0; frame < 3; ++frame) Sound_FadeOutLoop(&loop);
    EXPECT_LT(paramsOf(first).volumeLeft, loud / 2);
    Sound_UpdateLoop(&loop, Sound::TyreSkid, Sound_Word(40));
    EXPECT_EQ(loop, first);
    for (int frame = 0; frame < 15; ++frame) Sound_FadeOutLoop(&loop);
    EXPECT_EQ(loop, 0u);
    EXPECT_EQ(playing(), 0);
}

// A fire or a cart that stands where a finished kart rolls hits this kart in each frame.
TEST_F(SoundEngine, AHazardIsHeardOnceHoweverLongItHits) {
    Game().playerCount = 1;
    Game().gameMode = GameMode::RaceOver;  // nobody speaks any more
    for (const i32 kind : {HitKind::Squished, HitKind::Torched}) {
        Driver kart{};
        // The serial number goes up with each sound that starts, so the difference counts sounds
        // that have already ended as well.
        const u16 before = Sound_State().soundHandleSerial;
        for (int frame = 0; frame < 60; ++frame) {
            // Clearing the flags lets the kart react a second time, and even then the hit must
            // stay silent.
            if (frame == 30) kart.robotFlags = 0;  // the kart's reaction is over
            Robot_ApplyHit(&kart, kind, nullptr, HitReason::Other);
            play(1);
        }
        EXPECT_EQ(Sound_State().soundHandleSerial - before, 1) << kind;
    }
}

TEST_F(SoundEngine, SlidingTyresAreSilentIfTheDiscHasSomethingElseThere) {
    constexpr u8 GoesOn = 2, EndsByItself = 0;
    Thread thread{};
    for (const u8 flags : {GoesOn, EndsByItself}) {
        // The skid is played as a loop and later faded by its handle. A sound that ends by itself
        // does not fit there, so no handle may be stored for it.
        Sound_State().effects[Sound::TyreSkid].flags = flags;
        Driver& kart = Console_Static<Driver>() = {};
        kart.kartFlags = KartFlag::OnGround | KartFlag::SkidBoth;
        kart.forwardSpeed = 5000;
        Kart_EffectsStep(&thread, &kart);
        EXPECT_EQ(kart.loopHandles[KartLoop::Skid] != 0, flags == GoesOn);
    }
}

// A track that meets data it cannot play must stay where it is instead of running on through
// memory.
TEST_F(SoundEngine, DamagedSongsStandStill) {
    Music_Play(Song::Level, 0, nullptr, 0);
    SequenceTrack& track = *Sound_State().slots[0].tracks[0];
    const u8 stuck[] = {11, 0, 0};
    u8* const data = reinterpret_cast<u8*>(Sound_State().songBank.get()) + 16;
    std::memcpy(data, stuck, sizeof stuck);
    track.cursor = data;
    track.delta = 0;
    play(10);
    EXPECT_EQ(track.cursor.get(), data);
    // The cursor now stands right behind the bank. There is nothing to compare here, the updates
    // just have to come back.
    track.cursor = reinterpret_cast<u8*>(Sound_State().songBank.get()) + Sound_State().songBank->size;
    play(10);
    // An offset outside the bank makes the song refuse to start.
    Sound_State().songOffsets[0] = 0xFFFF;
    EXPECT_FALSE(Music_StartSong(0, 0, nullptr, 0, true));
}

// Plays songs from a bank with random damage, 300 times over. Whatever the bytes say, the updates
// must return and `Music_StopAll` must leave no voice behind.
TEST_F(SoundEngine, DamagedSongsEndNothing) {
    u8* const bank = reinterpret_cast<u8*>(Sound_State().songBank.get());
    const std::vector<u8> good(bank, bank + Sound_State().songBank->size);
    u32 random = 1;
    // The numbers start from a fixed seed, so a run that fails fails again in the same way. The
    // upper bits are used, as the low ones repeat quickly.
    const auto next = [&](u32 range) { return (random = random * 1664525 + 1013904223) / 65536 % range; };
    for (int run = 0; run < 300; ++run) {
        // The good bank is put back first, so damage does not pile up from run to run. Then 1 to
        // 20 bytes change, none of them among the first four.
        std::copy(good.begin(), good.end(), bank);
        for (u32 i = 0, count = 1 + next(20); i < count; ++i) bank[4 + next(u32(good.size()) - 4)] = u8(next(256));
        // The tables point into the bank and must be bound again after its bytes have changed.
        Music_BindSequenceTables(Sound_State().songBank);
        for (i32 song = 0; song < 3; ++song) Music_StartSong(song, 0, song ? nullptr : Music_HubLayers(), 1, true);
        for (int blank = 0; blank < 120; ++blank) Sound_Update();
        Music_StopAll();
        ASSERT_EQ(playing(), 0) << run;
    }
}

TEST_F(SoundEngine, StreamedTrackFadesOut) {
    Globals().musicVolume = 255;
    ASSERT_TRUE(Xa_PlayTrack(XaCategory::Music, XaMusic::FinalLap));
    Recording sound;
    // One step is a stream update and two blanks of sound, so 30 steps make a second.
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            Xa_UpdateStream();
            const Recording piece = Sound_Record(2 * AudioFramesPerBlank);
            sound.insert(sound.end(), piece.begin(), piece.end());
        }
    };
    run(30);
    EXPECT_GT(Globals().voiceLevelPeak, 3000) << "the meter follows";
    const SoundFigures loud = Sound_Measure(sound);
    EXPECT_GT(loud.left, 0.05);
    EXPECT_EQ(loud.clipped, 0);
    Xa_FadeOut();
    // State 4 is the fade and 0 means that no stream plays.
    EXPECT_EQ(Globals().xaState, 4);
    run(3);
    EXPECT_EQ(Globals().xaState, 4);
    run(4);
    // The fade takes 32 * 256 = 8192 sound frames. At 44,100 a second a step has 1470, so three
    // steps are too few and seven are enough.
    EXPECT_EQ(Globals().xaState, 0) << "32 steps of 256 frames";
    run(2);
    Sound_Save("stream-fade", sound);
    // Only the last step is measured, after the fade has certainly ended.
    EXPECT_EQ(Sound_Measure(sound, sound.size() - 2 * AudioFramesPerBlank).peak, 0);
    EXPECT_EQ(Globals().voiceLevelPeak, 0);

    Globals().musicVolume = 0;
    ASSERT_TRUE(Xa_PlayTrack(XaCategory::Voice, 0));
    EXPECT_GT(Sound_State().xaVolume, 0) << "speech has a volume of its own";
    run(125);  // longer than the track, which takes 1.4 seconds
    EXPECT_EQ(Globals().xaState, 0) << "the end of the track";
    // A track that does not exist and a category that does not exist are both refused.
    EXPECT_FALSE(Xa_PlayTrack(XaCategory::Voice, 999));
    EXPECT_FALSE(Xa_PlayTrack(3, 0));
    EXPECT_EQ(Xa_TrackLength(XaCategory::Extra, 0), 75);
}

// A snapshot must hold everything that shapes the sound, of the stream as well as of the voices.
// One second is recorded, the state is put back, and the next second must be the same to the byte.
TEST_F(SoundEngine, RestoredStreamGoesOnTheSame) {
    ASSERT_TRUE(Xa_PlayTrack(XaCategory::Music, 0));
    Music_Play(Song::Level, 0, nullptr, 0);
    play(61);
    auto saved = std::make_unique<SpuSnapshot>();
    Spu_SnapshotState(saved.get());
    const Recording first = Sound_Record(AudioRate);
    ASSERT_TRUE(Spu_RestoreState(saved.get(), sizeof *saved));
    const Recording second = Sound_Record(AudioRate);
    EXPECT_EQ(std::memcmp(first.data(), second.data(), first.size() * sizeof(AudioFrame)), 0);
}

TEST_F(SoundEngine, EventsChooseTheMusic) {
    for (int i = 0; i < 5; ++i) {
        Xa_HandleEvent(AudioEvent::RaceMusic);
        // The race takes its music from four tracks in turn, so the fifth race has the first one
        // again.
        EXPECT_EQ(Sound_State().xaIndex, i % 4);
    }
    Xa_HandleEvent(AudioEvent::MenuSong39);
    EXPECT_EQ(Music_GetCurrent(), Song::Level);
    // Asking again for the song that already plays must not stop it.
    Xa_HandleEvent(AudioEvent::MenuSong39);
    EXPECT_TRUE(Sound_State().slots[0].flags & SlotFlag::Playing);
    Xa_HandleEvent(AudioEvent::ResultTrack);
    Sound_State().xaEventTrack = XaExtra::ResultRecord;
    Xa_HandleEvent(AudioEvent::ResultTrack);
    EXPECT_EQ(Sound_State().xaCategory, XaCategory::Extra);
    Xa_HandleEvent(AudioEvent::Silence);
    // Both the song and the stream need some frames to fade, so 80 pass before the check.
    for (int i = 0; i < 80; ++i) play(1), Xa_UpdateStream();
    EXPECT_EQ(playing(), 0);
    EXPECT_EQ(Globals().xaState, 0);
}

// The opening tune changes from race to race, whichever way the race before was left. Leaving and
// restarting both switch the voice lines off.
TEST_F(SoundEngine, EachRaceOfACupBeginsWithATune) {
    Game().levelId = Level::MarlinBay;
    for (int race = 0; race < 3; ++race) {
        LevelSound_OnStart();
        EXPECT_EQ(Globals().xaState, 3);
        EXPECT_EQ(Sound_State().xaIndex, race);
        EXPECT_FALSE(Globals().soundPaused);
        Sound_SetPaused(true);  // the next `LevelSound_OnStart` must end this pause
        VoiceLine_SetEnabled(true);
        Music_Play(Song::Level, 0, nullptr, 0);
        race ? LevelSound_OnLeave() : LevelSound_OnRestart();
        EXPECT_FALSE(Globals().voiceLineEnabled);
        EXPECT_TRUE(race || Sound_State().slots[0].flags & SlotFlag::StopsWhenFaded) << "a restart fades the song out";
    }
}

TEST_F(SoundEngine, EveryPlaceHasItsEcho) {
    Sound_ApplyVenueReverb(Level::DustbowlGorge, false, 0);
    EXPECT_TRUE(g_spu.reverbOn);
    EXPECT_EQ(g_spu.reverb.depth[0], 14335);
    // Arena 5 is the last one and gets its echo from this table. The number 6 is past its end and
    // must leave the echo as it is.
    Globals().arenaReverb[5] = 0;
    Sound_ApplyVenueReverb(0, true, 5);
    EXPECT_EQ(g_spu.reverb.depth[1], 11775);
    Sound_ApplyVenueReverb(0, true, 6);
    EXPECT_EQ(g_spu.reverb.depth[1], 11775) << "there is no such arena";
    // Preset 5 switches the echo off.
    Sound_ApplyReverbPreset(5);
    EXPECT_FALSE(g_spu.reverbOn);
}

TEST_F(SoundEngine, TheMaskGreetsOnceInARace) {
    Game().playerCount = 1;
    Game().startCountdown = 3840;
    Xa_HandleEvent(AudioEvent::VoicesOn);
    int greetings = 0;
    for (int frame = 0; frame < 600; ++frame) {
        // A greeting counts when the stream was silent before the tick and plays after it. The
        // countdown is not moved here, so the game has to remember by itself that the mask has
        // spoken.
        const bool wasSilent = !Globals().xaState;
        VoiceLine_Tick();
        greetings += wasSilent && Globals().xaState;
        play(1);
        Xa_UpdateStream();
    }
    EXPECT_EQ(greetings, 1);
}

// Two requests in the same frame must not cut each other off. The first line starts with the next
// tick, and the second waits until the stream is free.
TEST_F(SoundEngine, CharactersSpeakOneAfterTheOther) {
    constexpr i32 First = 3, Second = 5;
    VoiceLine_SetEnabled(true);
    Game().playerCount = 2;
    Game().frameClock = 100;
    VoiceLine_Request(ids::VoiceLine::Protected, First, VoiceLineEveryone);
    VoiceLine_Request(ids::VoiceLine::Spins, Second, VoiceLineEveryone);
    VoiceLine_Tick();
    EXPECT_EQ(Sound_State().lastVoiceEvent.character, First);
    EXPECT_TRUE(Globals().xaState);
    int frames = 0;
    // The bound of 500 frames ends the loop if the second line never comes.
    for (; Sound_State().lastVoiceEvent.character == First && frames < 500; ++frames) {
        play(1);
        Xa_UpdateStream();
        VoiceLine_Tick();
    }
    EXPECT_EQ(Sound_State().lastVoiceEvent.character, Second);
    EXPECT_GT(frames, 40) << "the first one finishes";
    // Spoken lines come from the stream and take none of the voices that `playing` counts.
    EXPECT_EQ(playing(), 0) << "these are no cries";
    VoiceLine_SetEnabled(false);
}

TEST_F(SoundEngine, LinesThatWillNotComeKeepNobodySilent) {
    // Each character has a word with one bit for each kind of line that waits. A line that is
    // dropped must take its bit with it, or the character would seem to be waiting for good.
    constexpr u32 Waits = 1u << ids::VoiceLine::Protected;
    const auto& kinds = Globals().voiceLineQueuedKinds;
    VoiceLine_SetEnabled(true);
    Game().frameClock = 100;
    for (i32 character = 0; character < 9; ++character) VoiceLine_Request(ids::VoiceLine::Protected, character, VoiceLineEveryone);
    EXPECT_EQ(kinds[0], 0u) << "there are eight places, and the ninth line took the oldest one's";
    for (i32 character = 1; character < 9; ++character) EXPECT_EQ(kinds[character], Waits) << character;
    VoiceLine_SetEnabled(false);  // drops the waiting lines, as the game does before the tune of the last lap
    for (i32 character = 0; character < 9; ++character) EXPECT_EQ(kinds[character], 0u) << character;
}

TEST_F(SoundEngine, VoiceLinesWaitForEachOther) {
    VoiceLine_SetEnabled(true);
    EXPECT_EQ(Sound_State().freeVoiceLines.count, 8);
    EXPECT_EQ(Sound_State().speakingDriver, -1) << "nobody speaks yet, also not the first player";
    // One line is taken from the free list by hand, so the count of 8 at the end proves that
    // disabling gives it back.
    List_MoveFrontToOther(Sound_State().freeVoiceLines, Globals().voiceLineQueued);
    // The type is written `::VoiceLine` because `ids` has a `VoiceLine` of its own.
    for (int kind = 0; kind < 40; ++kind) {
        ::VoiceLine line{};
        line.kind = u8(kind), line.character = u8(kind % 16);
        Xa_PlayVoiceLine(&line);
        // The division drops its remainder, so this is 5 + 30 = 35 frames. With `fps60Mode` frames
        // are half as long, and the same time takes 70.
        EXPECT_EQ(Globals().voiceLineBusy, 27 / 5 + 30);
        fps60Mode = 1;
        Xa_PlayVoiceLine(&line);
        // The mode is global and is put back at once for whatever runs next.
        fps60Mode = 0;
        EXPECT_EQ(Globals().voiceLineBusy, 2 * (27 / 5 + 30)) << "as long a time";
        EXPECT_EQ(Sound_State().xaCategory, XaCategory::Voice);
        EXPECT_LT(Sound_State().xaIndex, 314);
    }
    VoiceLine_SetEnabled(false);
    EXPECT_EQ(Sound_State().freeVoiceLines.count, 8);
    EXPECT_EQ(Sound_State().speakingDriver, -1) << "nobody speaks yet, also not the first player";
    EXPECT_EQ(Globals().voiceLineBusy, 0);
}

// Without a disc the start fails with 0, but the game still makes its usual calls. Each must
// refuse or do nothing, also when no tables, banks or songs were ever loaded.
TEST(SoundWithoutDisc, TheGameGoesOnSilently) {
    const FreshGame game;
    Disc_FindInFolder("");
    Cd_Init();
    EXPECT_EQ(Sound_StartUp("\\sounds\\kart.hwl;1"), 0);
    Sound_LoadBanksAtBoot();
    Sound_LoadBanksForLevel(0, 0);
    EXPECT_EQ(Sound_PlayEffectDefault(0, 0), 0u);
    EXPECT_FALSE(Sound_StartEngine(0, 0));
    Music_Play(0, 0, nullptr, 0);
    Xa_HandleEvent(AudioEvent::HubLayers);
    EXPECT_FALSE(Xa_PlayTrack(0, 0));
    Xa_UpdateStream();
    Sound_SetPaused(true);
    Sound_SetPaused(false);
    Sound_Update();
    Audio_Shutdown();
}

// The racer's recording is written to a folder, entered in the table by hand and loaded for the
// seat that picked him. Lines he has no recording for are refused here, so the caller can use the
// character's own.
TEST_F(SoundEngine, ACustomRacerSpeaksWithHisOwnVoice) {
    const ScratchFolder folder;
    const std::vector<u8> voice = MadeRacer().files.voices[0];
    ASSERT_EQ(File_WriteWhole(folder / "voice", voice), FileError::None);
    setenv("VEK_DEV_FAKE_RACERS", "1", 1);
    // The table is emptied after the variable is set and before the entry is made, since
    // forgetting would remove the entry.
    Racers_Forget();
    Racers_Table()[0].voice[0] = {folder / "voice", u32(voice.size()), 4, 255, 1024, 150};
    Game().playerCount = 1;
    Globals().characterIds[0] = 0;
    Racer_SetPlayerPick(0, 0);
    // Loading goes by the picks, so the pick has to come first. After a change of pick the voices
    // must be loaded again.
    RacerVoices_LoadIntoSoundRam();
    EXPECT_TRUE(RacerVoice_Play(0, 0, 0, SoundOnce, nullptr));
    EXPECT_FALSE(RacerVoice_Play(0, 1, 0, SoundOnce, nullptr)) << "the other line is his character's";
    EXPECT_GT(Sound_Measure(play(50)).left, 0.01);
    // 50 and 15 frames are a little more than a second, and the voice must have ended by itself.
    play(15);
    EXPECT_EQ(playing(), 0) << "a second is over";
    Racer_SetPlayerPick(0, -1);
    RacerVoices_LoadIntoSoundRam();
    EXPECT_FALSE(RacerVoice_Play(0, 0, 0, SoundOnce, nullptr)) << "the racer is not in the next race";
    // The variable and the table outlive this test, so both are put back for the tests that
    // follow.
    unsetenv("VEK_DEV_FAKE_RACERS");
    Racers_Forget();
}
