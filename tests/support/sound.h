// Sound without a device: the processor as it is after power-on, what it plays, and figures of it.
// With VEK_TEST_WAV naming a folder the tests leave their sounds there, to be listened to.
#pragma once
#include "psx/spu/audio.h"
#include <string_view>
#include <vector>

using Recording = std::vector<AudioFrame>;

struct FreshSpu {  // ready, with nothing in its memory; the device's thread stays away from it, and at the end the device is closed
    FreshSpu();
    ~FreshSpu() { Audio_Shutdown(); }
    FreshSpu(const FreshSpu&) = delete;
};
Recording Sound_Record(int frames);
void Sound_Save(std::string_view name, const Recording& sound);

struct SoundFigures {
    double pitch;        // Hz, from the zero crossings of the left side
    double left, right;  // effective level, 1 is full
    int peak, clipped;   // clipped: frames at the limit
};
SoundFigures Sound_Measure(const Recording& sound, std::size_t from = 0, std::size_t count = ~std::size_t(0));

// A loop of whole sine waves in the sound memory; at pitch 4096 a wave takes that many frames.
void Sound_WriteSine(u32 address, int framesAWave, int blocks, double loudness = 0.9);
void Sound_PlayVoice(int voice, u32 address, int pitch, int volume = 0x3FFF);
