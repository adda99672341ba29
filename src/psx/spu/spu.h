// The console's sound processor. Functions take the audio lock themselves, unless a comment says otherwise.
#pragma once
#include "core/types.h"

struct SpuReverbSettings;
struct SpuSnapshot;
struct SpuVoice;

struct SpuVoiceRequest {
    u32 voices;  // voices to change: bit n for voice n
    u32 mask;    // `SpuVoiceField`: which of the following values to set
    i16 volume[2];
    u16 pitch;
    u32 startAddress, loopAddress;
    u16 envelope1, envelope2;  // `envelope1`: attack, decay and sustain level; `envelope2`: sustain and release
};
enum SpuVoiceField : u32 {
    VolumeLeft = 0x1,
    VolumeRight = 0x2,
    Pitch = 0x10,
    StartAddress = 0x80,
    LoopAddress = 0x10000,
    Envelope1 = 0x20000,
    Envelope2 = 0x40000
};

bool Spu_Init();  // false: no device; may be tried later
void Spu_Reset();
void Spu_ApplyVoiceAttr(const SpuVoiceRequest& request);
void Spu_SetKey(bool on, u32 voices);
void Spu_ClearVoices();

// `Spu_WriteRam` begins at the transfer address and doesn't move it, so set the address before each write.
u32 Spu_WriteRam(const void* source, u32 size);  // returns the bytes written: `size` or 0
bool Spu_SetTransferAddress(u32 address);        // outside the memory: false; in its reserved start: false, but the address is set

void Spu_SetMainVolume(i16 left, i16 right);
void Spu_SetCdVolume(i16 left, i16 right);  // volume of all streamed sound
void Spu_SetCdReverb(bool on);
void Spu_SetCdMix(bool on);

int Spu_SetReverbSettings(const SpuReverbSettings* settings);  // 0, or -3 if `settings` is null
bool Spu_SetReverbEnabled(bool on);                            // returns the old setting
void Spu_SetReverbDepth(i16 left, i16 right);
void Spu_SetReverbVoices(bool on, u32 voices);

void Spu_SnapshotState(SpuSnapshot* out);
bool Spu_RestoreState(const SpuSnapshot* snapshot, u32 size);  // false: refused, and the state is unchanged

// These functions need the lock. Frames are pairs of left and right.
int Spu_MixFrames(i16* out, int frames);
void Spu_DecodeBlock(SpuVoice& voice);
