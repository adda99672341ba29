// The console's sound processor: what the game writes into it, and the mixer that plays it. Every operation takes the audio lock itself,
// unless told otherwise.
#pragma once
#include "core/types.h"

struct SpuReverbSettings;
struct SpuSnapshot;
struct SpuVoice;

struct SpuVoiceRequest {
    u32 voices;  // bit set
    u32 mask;    // SpuVoiceField: what of the rest counts
    i16 volume[2];
    u16 pitch;
    u32 startAddress, loopAddress;
    u16 envelope1, envelope2;  // attack, decay and sustain level; sustain and release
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

bool Spu_Init();   // false: no device. The game goes on, and may ask again
void Spu_Reset();  // as it is after power-on
void Spu_ApplyVoiceAttr(const SpuVoiceRequest& request);
void Spu_SetKey(bool on, u32 voices);
void Spu_ClearVoices();

// The sound memory. Writes begin at the transfer address and leave it where it is.
u32 Spu_WriteRam(const void* source, u32 size);  // what was written: all or nothing
bool Spu_SetTransferAddress(u32 address);        // false for the reserved start of the memory, too

void Spu_SetMainVolume(i16 left, i16 right);
void Spu_SetCdVolume(i16 left, i16 right);  // of the stream
void Spu_SetCdReverb(bool on);
void Spu_SetCdMix(bool on);

int Spu_SetReverbSettings(const SpuReverbSettings* settings);  // -3 for none
bool Spu_SetReverbEnabled(bool on);                            // as it was before
void Spu_SetReverbDepth(i16 left, i16 right);
void Spu_SetReverbVoices(bool on, u32 voices);

void Spu_SnapshotState(SpuSnapshot* out);
bool Spu_RestoreState(const SpuSnapshot* snapshot, u32 size);  // false: refused, nothing has changed

// Without the lock: they are called under it. Frames are pairs of left and right.
int Spu_MixFrames(i16* out, int frames);  // how many were made
void Spu_DecodeBlock(SpuVoice& voice);    // the one at its current address
