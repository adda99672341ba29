// Sound without a device: the sound processor as after power-on, its output, and measurements. If VEK_TEST_WAV names a folder, the tests save their sounds
// there for listening.
#pragma once
#include "psx/spu/audio.h"
#include <string_view>
#include <vector>

using Recording = std::vector<AudioFrame>;

struct FreshSpu {  // the sound processor with empty memory; the thread of the audio device doesn't use the processor
    FreshSpu();
    ~FreshSpu() { Audio_Shutdown(); }
    FreshSpu(const FreshSpu&) = delete;
};
Recording Sound_Record(int frames);
void Sound_Save(std::string_view name, const Recording& sound);

struct SoundFigures {
    double pitch;        // Hz, measured from the rising zero crossings of the left channel; 0 if there are fewer than two
    double left, right;  // root mean square; 1 is the maximum
    int peak, clipped;   // peak: the largest value in either channel, up to 32,768; clipped: number of frames that reach the limit
};
SoundFigures Sound_Measure(const Recording& sound, std::size_t from = 0, std::size_t count = ~std::size_t(0));

// Writes a looping sample of a sine wave into the sound memory. At pitch 4096 one wave takes `framesAWave` frames.
void Sound_WriteSine(u32 address, int framesAWave, int blocks, double loudness = 0.9);
void Sound_PlayVoice(int voice, u32 address, int pitch, int volume = 0x3FFF);
