// The sound processor's state. Needs the audio lock.
#pragma once
#include "psx/spu/reverb.h"

inline constexpr int SpuVoiceCount = 24;
inline constexpr u32 SpuRamBytes = 0x200000;
inline constexpr i16 SpuFullVolume = 0x3FFF;

namespace spu_block {  // a block of 16 bytes: shift and filter, flags, and 28 values of four bits
inline constexpr u32 Bytes = 16;
inline constexpr int Samples = 28;
inline constexpr u32 PositionEnd = Samples << 12;  // `SpuVoice::pitchCounter` at the end of a block
enum Flag : u8 { End = 1, Repeat = 2, LoopStart = 4 };
}  // namespace spu_block

enum class EnvelopePhase : u8 { Off, Attack, Decay, Sustain, Release };
// 2, 4 and 6 mean the same as 1, 3 and 5, but with a level below 0
enum EnvelopeCurve : i32 { LinearUp = 1, LinearDown = 3, ExponentialUp = 5, ExponentialDown = 7 };

struct SpuVoice {
    u32 spare0[2];
    i16 volume[2], volumeMode[2], currentVolume[2];
    u16 pitch, note, sampleNote;  // `pitch`: 4096 plays the sample at 44,100 Hz
    i16 envx;                     // copy of `envelopeLevel`, kept for save states
    u32 startAddress, loopAddress;
    i32 attackMode, sustainMode, releaseMode;                           // `EnvelopeCurve`
    u16 attackRate, decayRate, sustainRate, releaseRate, sustainLevel;  // highest values: 127, 15, 127, 31, 15
    u16 envelope1, envelope2, spare62;                                  // the envelope's settings as the console's registers pack them
    u32 currentAddress, repeatAddress;                                  // `repeatAddress`: where a repeating sample goes on after its end
    u32 pitchCounter;                                                   // place in the block, 12 bits of fraction
    u32 blockReady;                                                     // 0: the block at `currentAddress` has yet to be decoded into `samples`
    i16 samples[spu_block::Samples];
    i16 history[2];  // the last two decoded values, newest first
    u32 blockFlags;
    i16 tail[4];  // the last three values of the previous block, then 0
    i32 playing, spare156;
    u16 reverb, spare162;  // `reverb`: 1 if the voice feeds the reverb
    i32 envelopeLevel, envelopeCounter;
    EnvelopePhase envelopePhase;
    u8 spare173[3];
};
static_assert(sizeof(SpuVoice) == 176 && offsetof(SpuVoice, currentAddress) == 64 && offsetof(SpuVoice, reverb) == 160);

struct SpuMasterSettings {  // the settings that were made last, kept for save states
    u32 mask;               // `SpuMaster` bits of the settings made so far
    i16 mainVolume[2], mainVolumeMode[2], currentMainVolume[2], cdVolume[2];
    i32 cdReverb, cdMix;
    i16 extVolume[2];
    i32 extReverb, extMix;
};
static_assert(sizeof(SpuMasterSettings) == 40);
enum SpuMaster : u32 { MainVolume = 0x3, CdVolume = 0xC0, CdReverb = 0x100, CdMix = 0x200 };

struct SpuReverbSettings {
    u32 mask;  // `SpuReverbField` bits of the settings that apply; 0 in a request: all
    u32 mode;  // number of a preset, with `ClearWork` if the reverb starts silent; `KeepMode` leaves the preset as it is
    i16 depth[2];
    i32 delay, feedback;
    static constexpr u32 ClearWork = 0x100, KeepMode = 0xFFFFFFFF;
};
static_assert(sizeof(SpuReverbSettings) == 20);
enum SpuReverbField : u32 { ReverbMode = 1, ReverbDepthLeft = 2, ReverbDepthRight = 4, ReverbDelay = 8, ReverbFeedback = 16, ReverbAll = 31 };

struct XaStream {                  // the sound that is streamed now
    i32 totalFrames, rate;         // before the conversion to 44,100 Hz
    i32 category, index, tracked;  // `tracked`: 1 if `category` and `index` name the track, so that a restored state can read the track
    i32 active;
    u64 sourcePosition, outputPosition;  // `sourcePosition`: in source frames, with 16 bits of fraction; `outputPosition`: in frames at 44,100 Hz
    u32 step;                            // source frames for each output frame, 16.16; kept for save states
    i16 volume[2];
};
static_assert(sizeof(XaStream) == 48);

struct SpuState {
    i32 initialised, muted;  // `muted`: no voice sounds; only a save state can set this
    u32 reservedAddress;
    i32 reverbOn, cdMix, cdReverb, reservedWord;  // `cdMix`: 1 if the stream is heard directly; `cdReverb`: 1 if the reverb gets the stream
    i32 transferAddress;
    i16 mainVolume[2];
    u32 reverbVoices;  // a bit for each voice whose reverb `Spu_SetReverbVoices` has switched on; the mixer reads `SpuVoice::reverb` instead
    SpuReverbSettings reverb;
    ReverbUnit reverbUnit;
    SpuMasterSettings master;
    SpuVoice voices[SpuVoiceCount];
    XaStream stream;
    u8 ram[SpuRamBytes];
};
extern SpuState g_spu;
