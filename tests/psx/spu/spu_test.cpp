/*
 * Tests the sound unit mostly from the outside: samples go into g_spu.ram, voices are keyed on,
 * and the mix is recorded and measured for pitch, level and peak. Other tests work directly on a
 * voice to check a single step, such as unpacking a block or advancing an envelope. Snapshot tests
 * save, disturb and restore the state and then compare bytes. The rest cover the output queue, the
 * device and the audit dump. Sound unit, device and SDL hints are shared by the whole process, so
 * a test that picks another audio driver sets the hint to "dummy" again before it ends.
 */
#include "psx/spu/envelope.h"
#include "psx/spu/spu.h"
#include "psx/spu/spu_audit.h"
#include "psx/spu/spu_snapshot.h"
#include "psx/spu/xa_stream.h"
#include "renderer/console_asks.h"
#include "renderer/renderer.h"
#include "tests/support/places.h"
#include "tests/support/sound.h"
#include "tests/support/wait.h"
#include "tests/support/work_folder.h"

#include <SDL3/SDL.h>
#include <algorithm>
#include <cstring>
#include <fstream>
#include <gtest/gtest.h>
#include <memory>

static constexpr u32 Tone = 0x1010;
// Two blocks of 28 samples, so the wave fills 32 bytes from Tone on and its second block starts at
// Tone + 16.
static constexpr int Wave = 56;  // frames; at pitch 4096 that is 787.5 Hz
static constexpr double WaveHz = double(AudioRate) / Wave;

TEST(Spu, PlaysAScale) {
    const FreshSpu fresh;
    Sound_WriteSine(Tone, Wave, 2);
    Recording all;
    // Pitch 4096 plays one sample per frame, so 2048 gives 393.75 Hz. The last value lies above
    // the limit: 20000 has to sound like 16384, which is 3150 Hz.
    for (int pitch : {2048, 2299, 2580, 2734, 3069, 3444, 3866, 4096, 8192, 16384, 20000}) {
        Sound_PlayVoice(0, Tone, pitch);
        const Recording note = Sound_Record(AudioRate / 5);
        // Measuring starts at frame 1000, so the onset of the note doesn't disturb the figures.
        const SoundFigures figures = Sound_Measure(note, 1000);
        EXPECT_NEAR(figures.pitch, WaveHz * std::min(pitch, 16384) / 4096, 2) << pitch;
        EXPECT_GT(figures.left, 0.4) << pitch;
        EXPECT_EQ(figures.left, figures.right);
        EXPECT_EQ(figures.clipped, 0);
        all.insert(all.end(), note.begin(), note.end());
        // The mask has one bit per voice, so 1 is voice 0. The 64 frames recorded next give the
        // release time to finish; the checks after the loop rely on that.
        Spu_SetKey(false, 1);
        const Recording end = Sound_Record(64);
        all.insert(all.end(), end.begin(), end.end());
    }
    Sound_Save("scale", all);
    EXPECT_EQ(Sound_Measure(Sound_Record(1000)).peak, 0);
    EXPECT_EQ(g_spu.voices[0].envelopePhase, EnvelopePhase::Off);
}

TEST(Spu, SamplesEndOrGoAround) {
    const FreshSpu fresh;
    Sound_WriteSine(Tone, Wave, 2);
    Sound_PlayVoice(0, Tone, 4096);
    Sound_Record(5000);
    EXPECT_TRUE(g_spu.voices[0].playing);
    g_spu.ram[Tone + 17] = spu_block::End;  // flags of the second block: the sample ends there
    // At one sample per frame, 57 frames are a whole pass through the wave and one more, so the
    // end of the second block is reached wherever the voice stood.
    Sound_Record(Wave + 1);
    EXPECT_FALSE(g_spu.voices[0].playing);
    EXPECT_EQ(Sound_Measure(Sound_Record(1000)).peak, 0);

    const u8 silence[spu_block::Bytes] = {0x10, spu_block::End};  // 0x10: a filter that adds most of the previous value, so an old value would still be heard
    std::memcpy(g_spu.ram + Tone, silence, sizeof silence);
    // Keying on must clear this value. If it stayed, the filter would turn it into a first sample
    // of 0x4000 * 60 / 64 = 15360 instead of 0.
    g_spu.voices[0].history[0] = 0x4000;
    Sound_PlayVoice(0, Tone, 4096);
    // 20 frames stay inside the single block of 28 samples, so the silence comes from the data and
    // not from the voice having stopped.
    EXPECT_EQ(Sound_Measure(Sound_Record(20)).peak, 0) << "nothing is left of the last sound";
}

TEST(Spu, ASampleWithoutALoopMarkRepeatsItselfNotTheOneBefore) {
    const FreshSpu fresh;
    constexpr u32 Other = Tone + 0x1000;
    Sound_WriteSine(Tone, Wave, 2);
    Sound_WriteSine(Other, Wave, 2);
    // The flags are the second byte of a block. Without the mark, nothing in the data says where
    // to repeat, so the address at which the voice was keyed on has to serve.
    g_spu.ram[Other + 1] &= u8(~spu_block::LoopStart);
    // Both notes use voice 0, so a repeat address left by the first one would show: the voice
    // would jump back to 0x1010, below Other at 0x2010.
    Sound_PlayVoice(0, Tone, 4096);
    Sound_PlayVoice(0, Other, 4096);
    // Three passes through the wave take the voice over its end more than once.
    Sound_Record(3 * Wave);
    EXPECT_TRUE(g_spu.voices[0].playing);
    EXPECT_GE(g_spu.voices[0].currentAddress, Other);
}

TEST(Spu, UnpacksBlocks) {
    const FreshSpu fresh;
    SpuVoice& v = g_spu.voices[3];
    v.currentAddress = SpuRamBytes - 8;  // the block crosses the end of the sound memory and continues at its start
    const u8 head[] = {0x14, spu_block::LoopStart, 0x7F, 0x80};
    std::memcpy(g_spu.ram + v.currentAddress, head, sizeof head);
    // The low half of a byte comes first. Header 0x14 means filter 1 and shift 4, so the results
    // are -4096 / 16 = -256, then 1792 - 240 = 1552, then 0 + 1455, then -2048 + 1364 = -684.
    Spu_DecodeBlock(v);
    // The data 0x7F 0x80 stands for the samples 0xF000, 0x7000, 0 and 0x8000. Each is shifted right by 4, and 60/64 of the previous result is added.
    const i16 expected[] = {-256, 1552, 1455, -684};
    EXPECT_EQ(std::memcmp(v.samples, expected, sizeof expected), 0) << v.samples[0] << ' ' << v.samples[1] << ' ' << v.samples[2] << ' ' << v.samples[3];
    // A block marked LoopStart stores its own address as the place to repeat from.
    EXPECT_EQ(v.repeatAddress, v.currentAddress);

    g_spu.ram[v.currentAddress] = 0x5C;  // filter 5 doesn't exist and counts as filter 4
    // history[0] is the newer of the two previous results and is weighted by 122, history[1] is
    // the older one and is weighted by -60.
    v.history[0] = 1000, v.history[1] = -1000;
    Spu_DecodeBlock(v);
    // Shift 12 leaves -1 of the first sample 0xF000, and the filter adds 1906 and 937, which makes
    // 2842.
    EXPECT_EQ(v.samples[0], -1 + (1000 * 122 >> 6) + (-1000 * -60 >> 6));
}

TEST(Spu, MemoryRefusesWhatDoesNotFit) {
    const FreshSpu fresh;
    // One byte more than the sound memory holds, so the source is long enough even for the write
    // that must be refused.
    const std::vector<u8> all(SpuRamBytes + 1, 7);
    EXPECT_EQ(Spu_WriteRam(all.data(), SpuRamBytes), SpuRamBytes);
    EXPECT_EQ(Spu_WriteRam(all.data(), SpuRamBytes + 1), 0u);
    EXPECT_EQ(Spu_WriteRam(nullptr, 1), 0u);
    EXPECT_TRUE(Spu_SetTransferAddress(0x1010));
    // The call returns false for 0x100F but still takes the address, as the next check shows. An
    // address beyond the memory also returns false, but leaves the old one in place.
    EXPECT_FALSE(Spu_SetTransferAddress(0x100F));
    EXPECT_EQ(g_spu.transferAddress, 0x100F);
    EXPECT_FALSE(Spu_SetTransferAddress(SpuRamBytes + 1));
    EXPECT_EQ(g_spu.transferAddress, 0x100F);
    // From 0x100F to the end there is room for SpuRamBytes - 0x100F bytes. One byte more makes the
    // whole write return 0, it isn't cut to fit.
    EXPECT_EQ(Spu_WriteRam(all.data(), SpuRamBytes - 0x100F + 1), 0u);

    // The first address past the end of the memory; the voice must not start there.
    Sound_PlayVoice(5, SpuRamBytes, 4096);
    EXPECT_FALSE(g_spu.voices[5].playing);
    EXPECT_EQ(Spu_SetReverbSettings(nullptr), -3);
}

TEST(Spu, EnvelopeWordsAndFieldsAgree) {
    const FreshSpu fresh;
    SpuVoiceRequest r{};
    // The mask chooses which parts of the request are applied. 0x8F3A splits into sustain level
    // 0xA, decay rate 3, attack rate 0x0F and, in the top bit, the exponential attack.
    r.voices = 1, r.mask = Envelope1, r.envelope1 = 0x8F3A;
    Spu_ApplyVoiceAttr(r);
    const SpuVoice& v = g_spu.voices[0];
    EXPECT_EQ(v.sustainLevel, 10);
    EXPECT_EQ(v.decayRate, 3);
    EXPECT_EQ(v.attackRate, 15);
    EXPECT_EQ(v.attackMode, ExponentialUp);
    EXPECT_EQ(v.envelope1, 0x8F3A);
    // The word is taken apart into fields and must read back unchanged. The four values run
    // through all combinations of the top two bits.
    for (u16 word : {0x0000, 0x5FE3, 0x9FC2, 0xDFFF}) {
        r.mask = Envelope2, r.envelope2 = word;
        Spu_ApplyVoiceAttr(r);
        EXPECT_EQ(v.envelope2, word);
    }
}

TEST(Spu, EnvelopeRunsThroughItsPhases) {
    SpuVoice v{};
    v.playing = 1;
    v.envelopePhase = EnvelopePhase::Attack;
    v.attackRate = 0x7F;  // the slowest rate, at which the volume never rises
    v.attackMode = LinearUp;
    for (int i = 0; i < 1000; ++i) Envelope_Advance(v);
    EXPECT_EQ(v.envelopeLevel, 0);
    EXPECT_TRUE(v.playing);
    v.attackRate = 40, v.decayRate = 3, v.sustainLevel = 7, v.sustainRate = 0x7F;
    v.releaseMode = ExponentialDown, v.releaseRate = 12;
    // Counts the calls of Envelope_Advance until the phase is reached, 0 if it is already there.
    // The limit turns a phase that never comes into a failed check instead of an endless loop.
    const auto ticksUntil = [&](EnvelopePhase phase) {
        int ticks = 0;
        for (; v.envelopePhase != phase && ticks < 10'000'000; ++ticks) Envelope_Advance(v);
        return ticks;
    };
    // 2340 steps of 14 reach only 32760, short of 0x7FFF = 32767, so it takes one more step to
    // fill the level and change the phase.
    EXPECT_EQ(ticksUntil(EnvelopePhase::Decay), 0x7FFF / 14 + 1);  // the level rises by 14 a tick
    ticksUntil(EnvelopePhase::Sustain);
    // Sustain level 7 stands for (7 + 1) * 2048 = 16384, and the decay has to stop at exactly this
    // value.
    EXPECT_EQ(v.envelopeLevel, 8 * 2048);
    v.envelopePhase = EnvelopePhase::Release;
    EXPECT_LT(ticksUntil(EnvelopePhase::Off), 200'000) << "an exponential release comes to its end";
    EXPECT_FALSE(v.playing);
}

TEST(Spu, EveryReverbPresetAnswersAndFades) {
    // Indexed by preset number, so the order must match the presets and there must be a name for
    // each of them.
    static constexpr const char* Names[] = {"off", "room", "studio-small", "studio-medium", "studio-large", "hall", "space-echo", "echo", "delay", "pipe"};
    for (u32 preset = 0; preset < ReverbPresetCount; ++preset) {
        SCOPED_TRACE(Names[preset]);
        // Made anew for each preset, so no echo of the previous one runs into the next
        // measurement.
        const FreshSpu fresh;
        Sound_WriteSine(Tone, Wave, 2);
        // The left depth is four times the right one. The check below asks for only a little more
        // than twice, which leaves room for differences between the two sides of a preset.
        const SpuReverbSettings settings{0, preset | SpuReverbSettings::ClearWork, {0x4000, 0x1000}, 0, 0};
        Spu_SetReverbSettings(&settings);
        Spu_SetReverbEnabled(true);
        Spu_SetReverbVoices(true, 1);
        Sound_PlayVoice(0, Tone, 4096, 0x2000);
        const Recording hit = Sound_Record(AudioRate / 10);
        Spu_SetKey(false, 1);
        Recording all = Sound_Record(AudioRate * 12);
        all.insert(all.begin(), hit.begin(), hit.end());
        Sound_Save(std::string("reverb-") + Names[preset], Recording(all.begin(), all.begin() + 3 * AudioRate));
        // The tail starts 100 frames after the key is released, when the voice itself is silent;
        // preset 0 proves this with a peak of 0. The late part starts 11 seconds in.
        const SoundFigures tail = Sound_Measure(all, AudioRate / 10 + 100, AudioRate), late = Sound_Measure(all, std::size_t(AudioRate) * 11);
        EXPECT_EQ(tail.clipped, 0);
        if (!preset) {
            EXPECT_EQ(tail.peak, 0);
            continue;
        }
        EXPECT_GT(tail.left, 0.003);
        EXPECT_GT(tail.right, 0.0006);
        EXPECT_GT(tail.left, 2 * tail.right) << "each side has its own depth";
        EXPECT_LT(late.peak, 40) << "it fades";
        // Reverb stays enabled and only voice 0 is taken out of it, so what is tested here is the
        // choice of voices and not the main switch.
        Spu_SetReverbVoices(false, 1);
        Sound_PlayVoice(0, Tone, 4096, 0x2000);
        Sound_Record(AudioRate / 10);
        Spu_SetKey(false, 1);
        EXPECT_LT(Sound_Measure(Sound_Record(AudioRate), 100).peak, 40) << "the voice has no echo any more";
    }
}

static std::unique_ptr<SpuSnapshot> snapshotOfNow() {
    // make_unique value-initialises the snapshot before it is filled, which matters because whole
    // snapshots are compared with memcmp.
    auto out = std::make_unique<SpuSnapshot>();
    Spu_SnapshotState(out.get());
    return out;
}

TEST(Spu, RestoredSoundGoesOnTheSame) {
    const FreshSpu fresh;
    Sound_WriteSine(Tone, Wave, 4);
    Spu_SetTransferAddress(0x8000);
    const SpuReverbSettings settings{0, 5, {0x3000, 0x3000}, 0, 0};
    Spu_SetReverbSettings(&settings);
    Spu_SetReverbEnabled(true);
    // Every second voice, starting with voice 0, feeds the reverb, so the snapshot has to keep
    // both kinds.
    Spu_SetReverbVoices(true, 0x555555);
    Spu_SetMainVolume(SpuFullVolume, SpuFullVolume / 4);
    // Voices start 97 frames apart and at different pitches, so the snapshot catches them at
    // different positions. From voice 16 on (1500 + 977 * 16 = 17132) the pitch is above the limit
    // of 16384.
    for (int i = 0; i < SpuVoiceCount; ++i) Sound_PlayVoice(i, Tone, 1500 + 977 * i, 0x300), Sound_Record(97);
    const auto saved = snapshotOfNow();
    const auto play = [] {
        Recording out;
        for (int blank = 0; blank < 1000; ++blank) {
            // Releases voices 4 to 7 and 12 to 15 halfway, so the comparison covers held and
            // released notes after a restore.
            if (blank == 500) Spu_SetKey(false, 0xF0F0);
            const Recording piece = Sound_Record(AudioFramesPerBlank);
            out.insert(out.end(), piece.begin(), piece.end());
        }
        return out;
    };
    const Recording first = play();
    // The settings are changed on purpose. If the restore missed one of them, the second recording
    // would differ from the first.
    Spu_SetMainVolume(0, 0);
    Spu_SetReverbEnabled(false);
    Spu_SetReverbDepth(0, 0);
    ASSERT_TRUE(Spu_RestoreState(saved.get(), sizeof *saved));
    const Recording second = play();
    EXPECT_EQ(std::memcmp(first.data(), second.data(), first.size() * sizeof(AudioFrame)), 0);
    const SoundFigures figures = Sound_Measure(first);
    EXPECT_GT(figures.left, 0.01);
    EXPECT_GT(figures.left, 3 * figures.right);
}

TEST(Spu, DamagedSnapshotsChangeNothing) {
    const FreshSpu fresh;
    Sound_WriteSine(Tone, Wave, 2);
    Sound_PlayVoice(0, Tone, 4096);
    const auto good = snapshotOfNow();
    // Each entry spoils one thing in its own copy of a good snapshot. Several use the first value
    // out of range, such as PositionEnd or SpuRamBytes. In the entry beyond the end, 6 frames at
    // 37800 Hz last 7 output frames, so position 7 is already too far.
    const struct {
        const char* what;
        void (*damage)(SpuSnapshot&);
    } cases[] = {
        {"magic", [](SpuSnapshot& s) { s.magic ^= 1; }},
        {"transfer address", [](SpuSnapshot& s) { s.transferAddress = SpuRamBytes + 1; }},
        {"envelope phase", [](SpuSnapshot& s) { s.voices[23].envelopePhase = EnvelopePhase(5); }},
        {"position", [](SpuSnapshot& s) { s.voices[7].pitchCounter = spu_block::PositionEnd; }},
        {"address", [](SpuSnapshot& s) { s.voices[7].repeatAddress = SpuRamBytes; }},
        {"reverb offset", [](SpuSnapshot& s) { s.reverbUnit.offset = 1; }},
        {"reverb size", [](SpuSnapshot& s) { s.reverbUnit.preset = 5, s.reverbUnit.size = 100; }},
        {"filter position", [](SpuSnapshot& s) { s.reverbUnit.inputPosition = ReverbTaps; }},
        {"stream flag", [](SpuSnapshot& s) { s.stream.active = 2; }},
        {"stream beyond its end", [](SpuSnapshot& s) { s.stream.active = 1, s.stream.rate = 37800, s.stream.totalFrames = 6, s.stream.outputPosition = 7; }},
        {"track that is not there",
         [](SpuSnapshot& s) { s.stream.active = s.stream.tracked = 1, s.stream.rate = 37800, s.stream.totalFrames = 6, s.stream.index = 9999; }},
    };
    for (const auto& c : cases) {
        SpuSnapshot bad = *good;
        c.damage(bad);
        EXPECT_FALSE(Spu_RestoreState(&bad, sizeof bad)) << c.what;
    }
    EXPECT_FALSE(Spu_RestoreState(good.get(), sizeof *good - 1));
    EXPECT_FALSE(Spu_RestoreState(nullptr, sizeof *good));
    const auto after = snapshotOfNow();
    // After all the refused restores the state must equal the first snapshot byte for byte, so
    // nothing may be written before the checks are through.
    EXPECT_EQ(std::memcmp(good.get(), after.get(), sizeof *good), 0);
    // The undamaged snapshot is accepted, so the refusals above were due to the damage.
    EXPECT_TRUE(Spu_RestoreState(good.get(), sizeof *good));
}

TEST(Spu, StateWithSoundIsRestoredWithoutADevice) {
    const FreshSpu fresh;
    Sound_WriteSine(Tone, Wave, 2);
    g_spu.stream.active = g_spu.stream.tracked = 1, g_spu.stream.rate = 37800, g_spu.stream.totalFrames = 6;
    const auto saved = snapshotOfNow();
    Spu_Reset();
    Audio_Shutdown();
    // SDL has no driver of this name, so opening a device fails. The override priority also beats
    // a driver set in the environment.
    SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "none", SDL_HINT_OVERRIDE);
    EXPECT_TRUE(Spu_RestoreState(saved.get(), sizeof *saved));
    SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy", SDL_HINT_OVERRIDE);
    EXPECT_EQ(std::memcmp(g_spu.ram, saved->ram, sizeof saved->ram), 0);
    EXPECT_FALSE(g_spu.initialised) << "the next sound tries to open the device again";
    EXPECT_FALSE(XaStream_IsActive()) << "the game doesn't wait for a stream that nothing plays";
}

TEST(Audio, QueueKeepsSixteenBlanks) {
    const FreshSpu fresh;
    // Held for the whole test so that playback can't take frames out between the calls; the counts
    // below are exact.
    const AudioLock lock;
    const std::vector<AudioFrame> frames(11000, AudioFrame{1, 2});
    const AudioStats before = Audio_Stats();
    EXPECT_EQ(AudioQueue_Push(frames.data(), 11000), 11000);
    // The queue holds 16 * 735 = 11760 frames. After 11000 there is room for 760, and the other 40
    // count as overflow.
    EXPECT_EQ(AudioQueue_Push(frames.data(), 800), 760);
    EXPECT_EQ(Audio_Stats().overflowFrames - before.overflowFrames, 40);
    std::vector<AudioFrame> out(12000);
    // 11760 of the 12000 frames come from the queue, the remaining 240 are filled with zeros and
    // count as underrun.
    Audio_Fill(out.data(), 12000);
    EXPECT_EQ(out[11759].right, 2);
    EXPECT_EQ(out[11760].right, 0);
    EXPECT_EQ(Audio_Stats().underrunFrames - before.underrunFrames, 240);
}

TEST(Audio, CountsFramesOfOtherRates) {
    // The count is rounded up: 6 * 44100 / 37800 is exactly 7, but a single frame gives 1.17 and
    // becomes 2.
    EXPECT_EQ(Audio_FramesAt44100(6, 37800), 7u);
    EXPECT_EQ(Audio_FramesAt44100(1, 37800), 2u);
    EXPECT_EQ(Audio_FramesAt44100(3, 18900), 7u);
    EXPECT_EQ(Audio_FramesAt44100(1, 22050), 2u);
    EXPECT_EQ(Audio_FramesAt44100(0, 44100), 0u);
}

TEST(Audio, OpensOnceAndSurvivesWithoutADevice) {
    Audio_Shutdown();
    SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "none", SDL_HINT_OVERRIDE);
    EXPECT_FALSE(Spu_Init());
    // These calls have no device to work on and must simply return.
    Spu_SetMainVolume(1, 1);
    Audio_ApplyMute(true, false);
    Audio_FrameTick();
    SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy", SDL_HINT_OVERRIDE);
    // A working driver is chosen by now, but the earlier failure is remembered until
    // Audio_Shutdown, which is why the next attempt succeeds.
    EXPECT_FALSE(Audio_OpenStream()) << "not at every call";
    Audio_Shutdown();
    EXPECT_TRUE(Audio_OpenStream());
    EXPECT_TRUE(Audio_OpenStream());
    Audio_ApplyMute(true, false);
    Audio_ApplyMute(false, false);
    Audio_Shutdown();
    const FreshSpu fresh;
    Audio_FrameTick();
    EXPECT_EQ(Audio_Stats().queuedFrames, AudioFramesPerBlank);
    Audio_ClearQueue();
}

TEST(Audio, IsHeardAgainWhenTheWindowIsBack) {
    constexpr const char* Heard = "heard.raw";
    constexpr std::size_t Last = 4096;
    const WorkFolder folder;
    // The options are global, so they are copied here and put back at the end.
    const RendererOptions options = g_rendererOptions;
    const FreshSpu fresh;
    // SDL's disk driver writes what it would play to a file, which lets the test read what is
    // heard.
    SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "disk", SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, Heard);
    ASSERT_TRUE(Audio_OpenStream());
    Sound_WriteSine(Tone, Wave, 2);
    Sound_PlayVoice(0, Tone, 4096);
    Audio_SetQueuedMode(false);
    const struct {
        bool mutes, isThere, isHeard;
    } cases[] = {{true, true, true}, {true, false, false}, {true, true, true}, {false, false, true}, {true, false, false}, {false, false, true}};
    for (const auto& c : cases) {
        g_rendererOptions.muteWhenUnfocused = c.mutes;
        Audio_FollowFocus(c.isThere);
        // The device writes in its own time, so the end of the growing file is polled. A byte
        // other than zero in the last 4096 counts as sound; the size is checked first because the
        // subtraction would wrap on a shorter file.
        EXPECT_TRUE(Wait_Until([&] {
            const std::string heard = WorkFolder::read(Heard);
            return heard.size() > Last && (heard.find_first_not_of('\0', heard.size() - Last) != heard.npos) == c.isHeard;
        })) << c.mutes
            << c.isThere;
    }
    Audio_Shutdown();
    SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy", SDL_HINT_OVERRIDE);
    g_rendererOptions = options;
}

TEST(Audio, ComesBackAfterItsDeviceIsGone) {
    constexpr const char* Heard = "heard.raw";
    const WorkFolder folder;
    const FreshSpu fresh;
    Audio_Shutdown();
    SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "disk", SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, Heard);
    ASSERT_TRUE(Audio_OpenStream());
    SDL_AudioDeviceID* const devices = SDL_GetAudioPlaybackDevices(nullptr);
    ASSERT_TRUE(devices);
    // The id is copied out before the list, which SDL leaves to the caller to free, is gone.
    const SDL_AudioDeviceID device = devices[0];
    SDL_free(devices);
    ASSERT_TRUE(Wait_Until([&] { return std::filesystem::exists(Heard); }));
    // With the old file deleted, a new one can only appear if the device is opened again. That
    // happens in Audio_FrameTick, so the wait below calls it each time.
    std::filesystem::remove(Heard);
    Audio_OnDeviceRemoved(device);
    EXPECT_TRUE(Wait_Until([&] {
        Audio_FrameTick();
        return std::filesystem::exists(Heard);
    }));
    EXPECT_TRUE(Audio_Shutdown());
    SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy", SDL_HINT_OVERRIDE);
}

TEST(SpuAudit, TellsOfVoicesThatPlayNothing) {
    const FreshSpu fresh;
    // Opened before the sample is written, since the audit has to see the write to know which
    // memory holds a sample.
    SpuAudit_Open();
    Sound_WriteSine(0x10010, Wave, 2);
    Sound_PlayVoice(1, 0x180000, 4096);  // there is no sample at this address
    // One block of 16 bytes into the sample at 0x10010, which is reported as a start in the middle
    // of it.
    Sound_PlayVoice(2, 0x10020, 4096);
    Sound_Record(100);
    const ScratchFolder folder;
    SpuAudit_DumpFrame(folder.path().c_str(), 7);
    std::ifstream file(folder / "spu-000007.csv");
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    // The sample's address and its length: two blocks make 0x20 bytes.
    EXPECT_NE(text.find(",0x10010,0x20\n"), text.npos) << text;
    const std::size_t unwritten = text.find(",1,unwritten,0x180000");
    EXPECT_NE(unwritten, text.npos) << text;
    EXPECT_EQ(text.find(",1,unwritten", unwritten + 1), text.npos) << "once a voice";
    EXPECT_NE(text.find(",2,midsample,"), text.npos) << text;
    // 100 recorded frames of two 16-bit values take 400 bytes.
    EXPECT_TRUE(std::filesystem::file_size(folder / "audio-000007.raw") >= 400);
}
