// Records and measures the console's sound processor, without a sound device. `VEK_TEST_WAV` names a folder where sounds are saved for listening.
#pragma once
#include "psx/spu/audio.h"
#include <string_view>
#include <vector>

using Recording = std::vector<AudioFrame>;

struct FreshSpu {  // resets the sound processor, and keeps the audio device's thread away
    FreshSpu();
    ~FreshSpu() { Audio_Shutdown(); }
    FreshSpu(const FreshSpu&) = delete;
};
Recording Sound_Record(int frames);
void Sound_Save(std::string_view name, const Recording& sound);

struct SoundFigures {
    double pitch;        // Hz, from the left channel; 0 if there are too few waves
    double left, right;  // root mean square; 1 is the maximum
    int peak, clipped;   // `peak`: up to 32,768; `clipped`: number of frames that reach the limit
};
SoundFigures Sound_Measure(const Recording& sound, std::size_t from = 0, std::size_t count = ~std::size_t(0));

// `framesAWave`: length of a wave at pitch 4096; `blocks`: length of the sample in blocks of 28 frames. Only whole waves loop cleanly.
void Sound_WriteSine(u32 address, int framesAWave, int blocks, double loudness = 0.9);
void Sound_PlayVoice(int voice, u32 address, int pitch, int volume = 0x3FFF);
