// The sound processor's state. Use it only with the audio lock held (audio.h).
#pragma once
#include "psx/spu/reverb.h"

inline constexpr int SpuVoiceCount = 24;
inline constexpr u32 SpuRamBytes = 0x200000;
inline constexpr i16 SpuFullVolume = 0x3FFF;

namespace spu_block {  // a sample is stored in blocks of 16 bytes: one byte with shift and filter, one with flags, and 28 values of four bits
inline constexpr u32 Bytes = 16;
inline constexpr int Samples = 28;
inline constexpr u32 PositionEnd = Samples << 12;  // SpuVoice::pitchCounter at the end of a block
enum Flag : u8 { End = 1, Repeat = 2, LoopStart = 4 };
}  // namespace spu_block

enum class EnvelopePhase : u8 { Off, Attack, Decay, Sustain, Release };
// 2, 4 and 6 mean the same as 1, 3 and 5, but with a level below 0
enum EnvelopeCurve : i32 { LinearUp = 1, LinearDown = 3, ExponentialUp = 5, ExponentialDown = 7 };

struct SpuVoice {
    u32 spare0[2];
    i16 volume[2], volumeMode[2], currentVolume[2];
    u16 pitch, note, sampleNote;  // pitch: 4096 plays the sample at 44,100 Hz
    i16 envx;                     // copy of envelopeLevel, only kept for save states
    u32 startAddress, loopAddress;
    i32 attackMode, sustainMode, releaseMode;                           // EnvelopeCurve
    u16 attackRate, decayRate, sustainRate, releaseRate, sustainLevel;  // highest values: 127, 15, 127, 31, 15
    u16 envelope1, envelope2, spare62;                                  // the envelope's settings as the console's registers pack them
    u32 currentAddress, repeatAddress;  // currentAddress: the block that plays; repeatAddress: the block where a repeating sample goes on after its end
    u32 pitchCounter;                   // place in the block, 12 bits of fraction
    u32 blockReady;                     // 1: `samples` holds the block at currentAddress
    i16 samples[spu_block::Samples];
    i16 history[2];  // the last two decoded values, newest first; the next block's values are calculated from them
    u32 blockFlags;
    i16 tail[4];  // the last three values of the previous block, for the interpolation, then 0
    i32 playing, spare156;
    u16 reverb, spare162;  // reverb: 1 if the voice is an input of the reverb
    i32 envelopeLevel, envelopeCounter;
    EnvelopePhase envelopePhase;
    u8 spare173[3];
};
static_assert(sizeof(SpuVoice) == 176 && offsetof(SpuVoice, currentAddress) == 64 && offsetof(SpuVoice, reverb) == 160);

struct SpuMasterSettings {  // the settings that were made last; never read, only kept in save states
    u32 mask;               // SpuMaster bits of the settings made so far
    i16 mainVolume[2], mainVolumeMode[2], currentMainVolume[2], cdVolume[2];
    i32 cdReverb, cdMix;
    i16 extVolume[2];
    i32 extReverb, extMix;
};
static_assert(sizeof(SpuMasterSettings) == 40);
enum SpuMaster : u32 { MainVolume = 0x3, CdVolume = 0xC0, CdReverb = 0x100, CdMix = 0x200 };

struct SpuReverbSettings {
    u32 mask;  // SpuReverbField bits. In a request: which of these settings apply, 0 for all; in SpuState::reverb: the settings made so far
    u32 mode;  // preset, with ClearWork if the unit starts silent; KeepMode leaves the preset as it is
    i16 depth[2];
    i32 delay, feedback;
    static constexpr u32 ClearWork = 0x100, KeepMode = 0xFFFFFFFF;
};
static_assert(sizeof(SpuReverbSettings) == 20);
enum SpuReverbField : u32 { ReverbMode = 1, ReverbDepthLeft = 2, ReverbDepthRight = 4, ReverbDelay = 8, ReverbFeedback = 16, ReverbAll = 31 };

struct XaStream {                  // streamed music or voice: which track it is, how far it has played, and its volume
    i32 totalFrames, rate;         // before the conversion to 44,100 Hz: number of frames, and frames a second
    i32 category, index, tracked;  // tracked: 1 if category and index name the track, so that a restored state can read it again
    i32 active;
    u64 sourcePosition, outputPosition;  // sourcePosition: in source frames, 16.16; outputPosition: in frames at 44,100 Hz
    u32 step;                            // source frames for each output frame, 16.16; only stored in save states
    i16 volume[2];
};
static_assert(sizeof(XaStream) == 48);

struct SpuState {
    i32 initialised, muted;  // muted: no voice starts or sounds; never set at present
    u32 reservedAddress;
    i32 reverbOn, cdMix, cdReverb, reservedWord;  // cdMix: 1 if the stream is heard directly; cdReverb: 1 if the reverb gets the stream
    i32 transferAddress;                          // where in `ram` the next Spu_WriteRam begins
    i16 mainVolume[2];
    u32 reverbVoices;  // a bit for each voice that feeds the reverb; the mixer reads SpuVoice::reverb instead
    SpuReverbSettings reverb;
    ReverbUnit reverbUnit;
    SpuMasterSettings master;
    SpuVoice voices[SpuVoiceCount];
    XaStream stream;
    u8 ram[SpuRamBytes];
};
extern SpuState g_spu;
